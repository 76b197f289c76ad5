import { setTimeout as wait } from 'node:timers/promises';

/**
 * How many turns of the event loop to wait for an answer. The back office needs only a few, however busy the
 * machine is.
 */
const PATIENCE_TURNS = 100;

/** The phone's connection to its back office. */
export class PhoneConnection {
  /** "torn": answers begin to arrive, and then break off. */
  state: 'up' | 'cut' | 'torn' = 'up';
  /** Changes the back office's answers, except for streams, before the phone gets them. */
  alter?: (answer: string) => string;
  /** How far the back office's clock is ahead of the phone's. */
  aheadMs = 0;
  /** The URL of the back office. */
  readonly office: string;
  private underWay = 0;
  private turns = 0;

  constructor(office: string) {
    this.office = office;
  }

  /** Counts a request or an answer as under way until it ends. */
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
  async waitForAnswers(): Promise<void> {
    for (; this.underWay && this.turns < PATIENCE_TURNS; this.turns++) await wait(1);
  }
}
