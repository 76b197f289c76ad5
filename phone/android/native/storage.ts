import type { StatementSync } from 'node:sqlite';
import type { App } from '../app.ts';
import type { Storage } from '../storage.ts';
import { SharedObject } from './emitter.ts';

type Row = unknown[];
type Method = (...input: unknown[]) => unknown;

/**
 * Expo's database objects have each method twice: one returns its result (`…Sync`), the
 * other a promise (`…Async`).
 */
function withPromises<T extends { prototype: object }>(type: T): T {
  for (const [name, { value }] of Object.entries(Object.getOwnPropertyDescriptors(type.prototype))) {
    if (!name.endsWith('Sync')) continue;
    async function later(this: unknown, ...input: unknown[]): Promise<unknown> {
      return (value as Method).apply(this, input);
    }
    Object.defineProperty(type.prototype, name.replace(/Sync$/, 'Async'), { value: later });
  }
  return type;
}

function sqlite({ database }: Storage) {
  class NativeStatement extends SharedObject {
    query!: StatementSync;
    rows: Row[] = [];

    runSync(_database: unknown, values: Record<string, string | number>) {
      const names = this.getColumnNamesSync();
      const input = Object.values(values);
      if (names.length) {
        const [first = [], ...rest] = this.query.all(...input).map((row) => names.map((name) => row[name]));
        this.rows = rest;
        return { lastInsertRowId: 0, changes: 0, firstRowValues: first };
      }
      const { lastInsertRowid, changes } = this.query.run(...input);
      return { lastInsertRowId: Number(lastInsertRowid), changes: Number(changes), firstRowValues: [] };
    }
    getColumnNamesSync(): string[] {
      return this.query.columns().map(({ name }) => name);
    }
    stepSync(): Row | null {
      return this.rows.shift() ?? null;
    }
    getAllSync(): Row[] {
      return this.rows;
    }
    resetSync(): void {}
    finalizeSync(): void {}
  }

  class NativeDatabase extends SharedObject {
    initSync(): void {}
    closeSync(): void {}
    isInTransactionSync(): boolean {
      return database.isTransaction;
    }
    execSync(source: string): void {
      database.exec(source);
    }
    prepareSync(statement: NativeStatement, source: string): void {
      statement.query = database.prepare(source);
    }
  }

  return {
    NativeDatabase: withPromises(NativeDatabase),
    NativeStatement: withPromises(NativeStatement),
    defaultDatabaseDirectory: '/data/user/0/app/files/SQLite',
    bundledExtensions: {},
  };
}

/** How long the phone's secure storage takes to answer. Much of the app's start waits for it. */
const UNLOCKING_MS = 20;

const secureStore = ({ clock, device: { storage } }: App, secure = storage.secure) => ({
  async getValueWithKeyAsync(key: string) {
    await new Promise<void>((opened) => clock.setTimeout(() => opened(), UNLOCKING_MS));
    return secure.get(key) ?? null;
  },
  setValueWithKeyAsync: async (value: string, key: string) => void secure.set(key, value),
  deleteValueWithKeyAsync: async (key: string) => void secure.delete(key),
});

const fileSystem = ({ device: { storage, line }, error, clock }: App, files = storage.files) => ({
  documentDirectory: 'file:///data/user/0/app/files/',
  cacheDirectory: 'file:///data/user/0/app/cache/',
  bundleDirectory: 'asset:///',
  getInfoAsync: async (uri: string) => ({
    exists: files.has(uri),
    isDirectory: false,
    uri,
    size: files.get(uri)?.length,
    modificationTime: (storage.written.get(uri) ?? 0) / 1000,
  }),
  async readAsStringAsync(uri: string) {
    const text = files.get(uri);
    if (text === undefined) throw error(`File '${uri}' is not readable`);
    return text;
  },
  writeAsStringAsync: async (uri: string, text: string, { append = false } = {}) =>
    void files.set(uri, append ? (files.get(uri) ?? '') + text : text),
  async moveAsync({ from, to }: { from: string; to: string }) {
    const text = files.get(from);
    if (text === undefined) throw error(`File '${from}' could not be moved to '${to}'`);
    files.set(to, text);
    storage.written.set(to, clock.now);
    files.delete(from);
  },
  async copyAsync({ from, to }: { from: string; to: string }) {
    const text = files.get(from);
    if (text === undefined) throw error(`File '${from}' could not be copied to '${to}'`);
    files.set(to, text);
  },
  async deleteAsync(uri: string) {
    const inside = uri.replace(/\/?$/, '/');
    for (const name of files.keys()) if (name === uri || name.startsWith(inside)) files.delete(name);
  },
  /** Uploads a file in a form, under the file name that it has on the phone. */
  async uploadAsync(address: string, uri: string, { headers, fieldName, mimeType, parameters }: Upload) {
    const text = files.get(uri);
    if (text === undefined) throw error(`File '${uri}' is not readable`);
    if (line.state === 'cut') throw error('java.net.UnknownHostException');
    const form = new FormData();
    for (const [name, value] of Object.entries(parameters)) form.append(name, value);
    form.append(fieldName, new File([text], uri.split('/').at(-1)!, { type: mimeType }));
    const { pathname } = new URL(address);
    const answer = await line.track(fetch(line.office + pathname, { method: 'POST', headers, body: form }));
    return { status: answer.status, body: await line.track(answer.text()), headers: {} };
  },
  makeDirectoryAsync: async () => {},
  async readDirectoryAsync(uri: string) {
    const folder = uri.replace(/\/?$/, '/');
    return [...files.keys()]
      .filter((name) => name.startsWith(folder))
      .map((name) => name.slice(folder.length));
  },
  async downloadResumableStartAsync(
    address: string,
    uri: string,
    _id: string,
    { headers }: { headers?: Record<string, string> } = {},
  ) {
    if (line.state === 'cut') throw error('java.net.UnknownHostException');
    const { pathname, search } = new URL(address);
    const answer = await line.track(fetch(line.office + pathname + search, { headers }));
    files.set(uri, await line.track(answer.text()));
    return { uri, status: answer.status, headers: Object.fromEntries(answer.headers) };
  },
});

type Upload = {
  headers: Record<string, string>;
  fieldName: string;
  mimeType: string;
  parameters: Record<string, string>;
};

/** The modules that store something on the phone. */
export const storageModules = (app: App) => ({
  ExpoSQLite: sqlite(app.device.storage),
  ExpoSecureStore: secureStore(app),
  ExponentFileSystem: fileSystem(app),
});
