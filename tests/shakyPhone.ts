import type { BackOffice } from '../backoffice/server.ts';
import { connectionLostError, requestCancelledError } from './phoneErrors';

type Step = { name: string; end: () => unknown; cutOff: () => unknown };

/** What can happen to a request. The back office has carried out those that are "lost" or "garbled", too. */
const FATES = [
  ...Array.from({ length: 9 }, () => 'answered' as const),
  ...(['lost', 'lost', 'dropped', 'dropped', 'gateway', 'garbled', 'refused'] as const),
];

const reply = (status: number, text: string) =>
  ({ ok: status < 300, status, headers: new Headers(), text: async () => text }) as unknown as Response;

/**
 * A phone whose storage and network fail, and answer in any order. A list of numbers decides what happens at each
 * step, so that a run can be repeated. When it is used up, everything works.
 */
export class ShakyPhone {
  readonly disk = new Map<string, string>();
  /** Everything that happened, for the report of a run that has failed. */
  readonly story: string[] = [];
  /** Stored values whose reading or writing failed at least once. */
  readonly failedKeys = new Set<string>();
  private readonly choices: number[];
  private readonly office: BackOffice;
  private steps: Step[] = [];

  constructor(choices: number[], office: BackOffice) {
    this.choices = [...choices];
    this.office = office;
  }

  get isCalm(): boolean {
    return !this.choices.length;
  }

  choose(options: number): number {
    return (this.choices.shift() ?? 0) % options;
  }

  /** The phone's key-value storage. Each start of the app gets a new one with the same data. */
  storage() {
    const { disk } = this;
    const access = <T>(verb: string, key: string, act: () => T): Promise<T> =>
      this.wait(`${verb} ${key}`, (resolve, reject) => ({
        end: () => {
          if (this.choose(30) < 29) return resolve(act());
          this.failedKeys.add(key);
          this.story.push('  failed');
          reject(new Error('disk I/O error'));
        },
        cutOff: act,
      }));
    return {
      get: (key: string) => access('read', key, () => disk.get(key) ?? null),
      set: (key: string, value: string) => access('write', key, () => void disk.set(key, value)),
      remove: (key: string) => access('remove', key, () => void disk.delete(key)),
    };
  }

  /** Stands in for `fetch`. The demo back office answers directly, without a network. */
  fetch = (url: string, { method, headers, body, signal }: RequestInit = {}): Promise<Response> => {
    const carryOut = async () => {
      const response = await this.office.app.request(new URL(url).pathname, { method, headers, body });
      return reply(response.status, await response.text());
    };
    return this.wait(`send ${String(body).slice(0, 90)}`, (resolve, reject) => {
      // The app has cancelled the request, but the back office may still carry it out.
      signal?.addEventListener('abort', () => reject(requestCancelledError()));
      return {
        end: async () => {
          const fate = FATES[this.choose(FATES.length)];
          this.story.push(`  ${fate}`);
          if (fate === 'answered') return resolve(await carryOut());
          if (fate === 'refused') return resolve(reply(403, '{"success":false,"error":"Only 1502 g left"}'));
          if (fate === 'gateway') return resolve(reply(503, '<html>'));
          if (fate !== 'dropped') await carryOut();
          if (fate === 'garbled') return resolve(reply(500, '<html>'));
          reject(connectionLostError());
        },
        cutOff: carryOut,
      };
    });
  };

  /** Finishes any one of the operations that the app waits for. Returns false if there is none. */
  async step(): Promise<boolean> {
    await runUntilWaiting();
    const [step] = this.steps.splice(this.choose(this.steps.length || 1), 1);
    if (!step) return false;
    this.story.push(step.name);
    await step.end();
    return true;
  }

  /** Kills the app. Operations that are still running are carried out or not, and the app gets no result. */
  async kill(): Promise<void> {
    await runUntilWaiting();
    this.story.push('KILLED');
    for (const { cutOff } of this.steps.splice(0)) if (this.choose(2)) await cutOff();
  }

  private wait<T>(
    name: string,
    make: (resolve: (value: T) => void, reject: (error: Error) => void) => Omit<Step, 'name'>,
  ): Promise<T> {
    return new Promise((resolve, reject) => this.steps.push({ name, ...make(resolve, reject) }));
  }
}

/** Lets the app run until it waits for storage or network again. */
export const runUntilWaiting = (): Promise<void> => new Promise((resolve) => setImmediate(resolve));
