/**
 * What can go wrong on the way to the back office. "lose" carries the request out and then drops the
 * connection: the answer that a phone never sees. "cut" does so in the middle of the answer.
 */
export type Fault = { on?: string; times?: number } & (
  | { kind: 'delay'; ms: number }
  | { kind: 'hold'; until: Promise<void> }
  | { kind: 'drop' }
  | { kind: 'lose' }
  | { kind: 'cut' }
  | { kind: 'status'; status: number }
  | { kind: 'text'; text?: string; status?: number }
  | { kind: 'refuse'; error: string; status?: number }
);

/** Faults in waiting. `on` names an action or a part of a path (any request when absent). */
export class Faults {
  private waiting: Fault[] = [];

  add(fault: Fault): void {
    this.waiting.push({ ...fault });
  }

  /** Holds requests back until the answered release is called: late, however fast the machine is. */
  hold(on: string, times?: number): () => void {
    const { promise, resolve } = Promise.withResolvers<void>();
    this.add({ on, times, kind: 'hold', until: promise });
    return resolve;
  }

  clear(): void {
    this.waiting = [];
  }

  /** The next fault for a request; one with a number of times goes away when it is used up. */
  take(name: string): Fault | undefined {
    const fault = this.waiting.find(({ on }) => !on || name.includes(on));
    if (fault?.times !== undefined && --fault.times <= 0)
      this.waiting = this.waiting.filter((one) => one !== fault);
    return fault;
  }
}
