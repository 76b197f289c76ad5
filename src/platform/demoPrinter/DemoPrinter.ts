import { type PrintedLabel, tsplReader } from './tsplReader';

/** How much it holds of what comes unasked, until it has a moment to read on. What is more is lost. */
const BUFFER = 1024;
const MOMENT_MS = 3;

const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

type Make = { name: string; signal: number; packetSize: number; acknowledges: boolean };

/**
 * A label printer that is not there, as far as a phone can tell. It can be switched off, go silent or
 * be lost at any time, to see what the app does.
 */
export class DemoPrinter {
  readonly make: Make;
  /** What came out, oldest first. */
  labels: PrintedLabel[] = [];
  /** Takes what it is sent and never says so, until the phone gives up. */
  isSilent = false;
  /** How many bytes more it takes before it is lost. */
  lasts = Infinity;
  private isOn = false;
  private onLost: (() => void) | null = null;
  private read: (bytes: Uint8Array) => void = () => {};
  private readonly onLabel: (label: PrintedLabel) => void;
  private unread = 0;
  private lastWrite = 0;

  constructor(make: Make, onLabel: (label: PrintedLabel) => void) {
    this.make = make;
    this.onLabel = onLabel;
    this.switchOn();
  }

  /** Off and on again: it has forgotten the job that it was at, and its troubles. */
  switchOn(): void {
    this.switchOff();
    this.isOn = true;
    this.isSilent = false;
    this.lasts = Infinity;
    this.read = tsplReader((label) => {
      this.labels.push(label);
      this.onLabel(label);
    });
  }

  switchOff(): void {
    this.isOn = false;
    this.lose();
  }

  get isLinked(): boolean {
    return this.onLost !== null;
  }

  /** It talks to one phone at a time. */
  async link(onLost: () => void): Promise<void> {
    await pause(100);
    if (!this.isOn || this.isLinked) throw new Error('No answer from the device. Is it on and close by?');
    this.onLost = onLost;
  }

  unlink(): void {
    this.onLost = null;
  }

  async take(bytes: Uint8Array): Promise<void> {
    if (bytes.length > this.make.packetSize - 3) throw new Error('Longer than a packet');
    this.lasts -= bytes.length;
    if (this.lasts < 0) this.lose();
    if (!this.isLinked) throw new Error('The connection to the device was lost.');
    if (this.make.acknowledges) await pause(2);
    if (this.make.acknowledges || this.hasRoomFor(bytes)) this.read(bytes);
    if (!this.isSilent) return;
    await pause(35_000);
    throw new Error('The phone does not answer.');
  }

  private hasRoomFor(bytes: Uint8Array): boolean {
    const now = performance.now();
    if (now - this.lastWrite >= MOMENT_MS) this.unread = 0;
    this.lastWrite = now;
    this.unread += bytes.length;
    return this.unread <= BUFFER;
  }

  private lose(): void {
    const onLost = this.onLost;
    this.onLost = null;
    onLost?.();
  }
}
