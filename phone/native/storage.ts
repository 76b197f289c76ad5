import type { StatementSync } from 'node:sqlite';
import type { App } from '../app.ts';
import type { Storage } from '../storage.ts';
import { SharedObject } from './emitter.ts';

type Row = unknown[];
type Method = (...input: unknown[]) => unknown;

/** Expo's database objects have each method twice: one answers at once, the other with a promise. */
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

const secureStore = ({ secure }: Storage) => ({
  getValueWithKeyAsync: async (key: string) => secure.get(key) ?? null,
  setValueWithKeyAsync: async (value: string, key: string) => void secure.set(key, value),
  deleteValueWithKeyAsync: async (key: string) => void secure.delete(key),
});

const fileSystem = ({ files }: Storage, error: App['error']) => ({
  documentDirectory: 'file:///data/user/0/app/files/',
  cacheDirectory: 'file:///data/user/0/app/cache/',
  bundleDirectory: 'asset:///',
  getInfoAsync: async (uri: string) => ({ exists: files.has(uri), isDirectory: false, uri }),
  async readAsStringAsync(uri: string) {
    const text = files.get(uri);
    if (text === undefined) throw error(`File '${uri}' is not readable`);
    return text;
  },
  writeAsStringAsync: async (uri: string, text: string) => void files.set(uri, text),
  async moveAsync({ from, to }: { from: string; to: string }) {
    const text = files.get(from);
    if (text === undefined) throw error(`File '${from}' could not be moved to '${to}'`);
    files.set(to, text);
    files.delete(from);
  },
  async deleteAsync(uri: string) {
    for (const name of files.keys()) if (name === uri || name.startsWith(`${uri}/`)) files.delete(name);
  },
  makeDirectoryAsync: async () => {},
});

/** What is kept on the phone. */
export const storageModules = ({ device: { storage }, error }: App) => ({
  ExpoSQLite: sqlite(storage),
  ExpoSecureStore: secureStore(storage),
  ExponentFileSystem: fileSystem(storage, error),
});
