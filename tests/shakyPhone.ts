import type { BackOffice } from '../backoffice/server.ts';
import { givenUp, lostLine } from './phoneErrors';

type Step = { name: string; end: () => unknown; cutOff: () => unknown };

/** What becomes of a request. Most are answered; "lost" and "garbled" ones were carried out all the same. */
const FATES = [
  ...Array.from({ length: 9 }, () => 'answered' as const),
  ...(['lost', 'lost', 'dropped', 'dropped', 'gateway', 'garbled', 'refused'] as const),
];

const reply = (status: number, text: string) =>
  ({ ok: status < 300, status, headers: new Headers(), text: async () => text }) as unknown as Response;

/**
 * A phone whose storage and network fail, and answer in any order. A tape of numbers decides each
 * turn, so that a schedule can be run again; at its end everything works.
 */
export class ShakyPhone {
  readonly disk = new Map<string, string>();
  /** Everything that happened, for the report of a failed schedule. */
  readonly story: string[] = [];
  /** Stored values whose reading or writing failed at least once. */
  readonly failedKeys = new Set<string>();
  private readonly tape: number[];
  private readonly office: BackOffice;
  private steps: Step[] = [];

  constructor(tape: number[], office: BackOffice) {
    this.tape = [...tape];
    this.office = office;
  }

  get isCalm(): boolean {
    return !this.tape.length;
  }

  choose(options: number): number {
    return (this.tape.shift() ?? 0) % options;
  }

  /** The phone's key-value store; each start of the app gets one of its own on the same disk. */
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

  /** Stands in for `fetch`. The demo back office answers in this process. */
  fetch = (url: string, { method, headers, body, signal }: RequestInit = {}): Promise<Response> => {
    const carryOut = async () => {
      const response = await this.office.app.request(new URL(url).pathname, { method, headers, body });
      return reply(response.status, await response.text());
    };
    return this.wait(`send ${String(body).slice(0, 90)}`, (resolve, reject) => {
      // The app waits no longer; the back office may carry it out all the same.
      signal?.addEventListener('abort', () => reject(givenUp()));
      return {
        end: async () => {
          const fate = FATES[this.choose(FATES.length)];
          this.story.push(`  ${fate}`);
          if (fate === 'answered') return resolve(await carryOut());
          if (fate === 'refused') return resolve(reply(403, '{"success":false,"error":"Only 1502 g left"}'));
          if (fate === 'gateway') return resolve(reply(503, '<html>'));
          if (fate !== 'dropped') await carryOut();
          if (fate === 'garbled') return resolve(reply(500, '<html>'));
          reject(lostLine());
        },
        cutOff: carryOut,
      };
    });
  };

  /** Lets one thing that the app waits for end, any of them. False when it waits for nothing. */
  async step(): Promise<boolean> {
    await settle();
    const [step] = this.steps.splice(this.choose(this.steps.length || 1), 1);
    if (!step) return false;
    this.story.push(step.name);
    await step.end();
    return true;
  }

  /** Kills the app: what was under way is carried out or not, and nobody hears of it. */
  async kill(): Promise<void> {
    await settle();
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

/** Lets the app go on until it waits for the phone again. */
export const settle = (): Promise<void> => new Promise((resolve) => setImmediate(resolve));
