import { setTimeout as wait } from 'node:timers/promises';

/** Answers of the back office come within a few turns of this process, however busy the machine is. */
const PATIENCE_TURNS = 100;

/** The phone's connection. */
export class Line {
  /** "torn": answers begin to arrive and break off. */
  state: 'up' | 'cut' | 'torn' = 'up';
  /** Changes what the back office answers, other than its streams, before the phone hears it. */
  alter?: (answer: string) => string;
  /** How far the back office's clock is ahead of the phone's. */
  aheadMs = 0;
  /** The address of the back office at its other end. */
  readonly office: string;
  private underWay = 0;
  private turns = 0;

  constructor(office: string) {
    this.office = office;
  }

  /** Counts what is under way until it ends. */
  async track<T>(work: Promise<T>): Promise<T> {
    this.underWay++;
    this.turns = 0;
    try {
      return await work;
    } finally {
      this.underWay--;
    }
  }

  /** Waits for the answers that are under way, except those that the back office holds back. */
  async answers(): Promise<void> {
    for (; this.underWay && this.turns < PATIENCE_TURNS; this.turns++) await wait(1);
  }
}
