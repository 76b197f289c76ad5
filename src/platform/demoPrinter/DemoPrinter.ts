import { type PrintedLabel, tsplReader } from './tsplReader';

/** Bytes that a printer without acknowledgements can buffer between two reads. It loses whatever is more. */
const BUFFER_BYTES = 1024;
const READ_EVERY_MS = 3;

const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

type Model = { name: string; signal: number; packetSize: number; acknowledges: boolean };

/**
 * A simulated Bluetooth label printer. It can be switched off, stop answering or lose its connection, to see what
 * the app does.
 */
export class DemoPrinter {
  readonly model: Model;
  /** The printed labels, oldest first. */
  labels: PrintedLabel[] = [];
  /** Whether the printer accepts data without ever confirming it, so that the phone runs into its time-out. */
  isSilent = false;
  /** Number of bytes that it still accepts before the connection breaks. */
  bytesUntilBreak = Infinity;
  private isOn = false;
  private onLost: (() => void) | null = null;
  private read: (bytes: Uint8Array) => void = () => {};
  private readonly onLabel: (label: PrintedLabel) => void;
  private unread = 0;
  private lastWrite = 0;

  constructor(model: Model, onLabel: (label: PrintedLabel) => void) {
    this.model = model;
    this.onLabel = onLabel;
    this.switchOn();
  }

  /** Restarts the printer: an unfinished job and all simulated faults are gone. */
  switchOn(): void {
    this.switchOff();
    this.isOn = true;
    this.isSilent = false;
    this.bytesUntilBreak = Infinity;
    this.read = tsplReader((label) => {
      this.labels.push(label);
      this.onLabel(label);
    });
  }

  switchOff(): void {
    this.isOn = false;
    this.breakConnection();
  }

  get isLinked(): boolean {
    return this.onLost !== null;
  }

  /** Connects a phone. Fails while another one is connected. */
  async link(onLost: () => void): Promise<void> {
    await pause(100);
    if (!this.isOn || this.isLinked) throw new Error('No answer from the device. Is it on and close by?');
    this.onLost = onLost;
  }

  unlink(): void {
    this.onLost = null;
  }

  async take(bytes: Uint8Array): Promise<void> {
    if (bytes.length > this.model.packetSize - 3) throw new Error('Longer than a packet');
    this.bytesUntilBreak -= bytes.length;
    if (this.bytesUntilBreak < 0) this.breakConnection();
    if (!this.isLinked) throw new Error('The connection to the device was lost.');
    if (this.model.acknowledges) await pause(2);
    if (this.model.acknowledges || this.hasRoomFor(bytes)) this.read(bytes);
    if (!this.isSilent) return;
    await pause(35_000);
    throw new Error('The phone does not answer.');
  }

  private hasRoomFor(bytes: Uint8Array): boolean {
    const now = performance.now();
    if (now - this.lastWrite >= READ_EVERY_MS) this.unread = 0;
    this.lastWrite = now;
    this.unread += bytes.length;
    return this.unread <= BUFFER_BYTES;
  }

  private breakConnection(): void {
    const onLost = this.onLost;
    this.onLost = null;
    onLost?.();
  }
}
