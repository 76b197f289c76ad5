/**
 * What can go wrong on the way to the back office. "lose" carries the request out and then drops the
 * connection: the answer that a phone never sees. "cut" does so in the middle of the answer.
 */
export type Fault = { on?: string; after?: number; times?: number } & (
  | { kind: 'delay'; ms: number }
  | { kind: 'hold'; until: Promise<void> }
  | { kind: 'drop' }
  | { kind: 'lose' }
  | { kind: 'cut' }
  | { kind: 'status'; status: number }
  | { kind: 'text'; text?: string; status?: number }
  | { kind: 'refuse'; error: string; status?: number }
);

/**
 * Faults in waiting. `on` names an action or a part of a path (any request when absent), `after` says how many
 * requests go well before.
 */
export class Faults {
  private waiting: Fault[] = [];
  /** How many requests are being held back. */
  held = 0;

  add(fault: Fault): void {
    this.waiting.push({ ...fault });
  }

  /** Holds requests back until the answered release is called: late, however fast the machine is. */
  hold(on: string, times?: number): () => void {
    const { promise, resolve } = Promise.withResolvers<void>();
    this.add({ on, times, kind: 'hold', until: promise });
    return resolve;
  }

  /** Keeps a request until the hold is released. Nobody waits any longer for one that its sender has left. */
  async keep(until: Promise<void>, left: Promise<unknown>): Promise<void> {
    this.held++;
    await Promise.race([until, left]);
    this.held--;
    await until;
  }

  clear(): void {
    this.waiting = [];
  }

  /** The next fault for a request; one with a number of times goes away when it is used up. */
  take(name: string): Fault | undefined {
    const fault = this.waiting.find(({ on }) => !on || name.includes(on));
    if (fault?.after) return void fault.after--;
    if (fault?.times !== undefined && --fault.times <= 0)
      this.waiting = this.waiting.filter((one) => one !== fault);
    return fault;
  }
}
