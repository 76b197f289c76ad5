/**
 * What can go wrong on the way to the back office. "lose" carries out the request and then drops the
 * connection, so that the phone never gets the answer. "cut" drops it in the middle of the answer.
 */
export type Fault = { on?: string | RegExp; after?: number; times?: number } & (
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
 * The faults that coming requests will meet. `on` names an action or a part of a path, or is a pattern for them (any
 * request if absent), and `after` is how many requests succeed first.
 */
export class Faults {
  private waiting: Fault[] = [];
  /** How many requests are being held back at the moment. */
  held = 0;

  add(fault: Fault): void {
    this.waiting.push({ ...fault });
  }

  /** Holds requests back until the returned function is called, so that an answer is late on any machine. */
  hold(on: string | RegExp, times?: number): () => void {
    const { promise, resolve } = Promise.withResolvers<void>();
    this.add({ on, times, kind: 'hold', until: promise });
    return resolve;
  }

  /**
   * Keeps a request until the hold is released. It no longer counts as held once its sender has disconnected.
   */
  async keep(until: Promise<void>, left: Promise<unknown>): Promise<void> {
    this.held++;
    await Promise.race([until, left]);
    this.held--;
    await until;
  }

  clear(): void {
    this.waiting = [];
  }

  /** The fault for a request, if any. It is removed once it has applied as many `times` as it should. */
  take(name: string): Fault | undefined {
    const fault = this.waiting.find(({ on }) =>
      typeof on === 'object' ? on.test(name) : name.includes(on ?? ''),
    );
    if (fault?.after) return void fault.after--;
    if (fault?.times !== undefined && --fault.times <= 0)
      this.waiting = this.waiting.filter((one) => one !== fault);
    return fault;
  }
}
