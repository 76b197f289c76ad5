import { num } from '../foundation/numbers';
import { keyValue } from '../platform/keyValue';

export type PrinterLinkStatus = 'disconnected' | 'connecting' | 'connected' | 'printing';

/** The Bluetooth label printer that this phone remembers. */
export type SavedPrinter = {
  id: string;
  name: string;
  serviceUUID: string;
  charUUID: string;
  withoutResponse: boolean;
};

/** The label roll of this phone: the gap between two labels in millimetres, and how dark it prints. */
export type PrinterSettings = { gapMm: number; density: number };

/** No printer is remembered; it is off, away or may not be used; or it was lost in the middle of a job. */
export type PrinterTrouble = 'unpaired' | 'unreachable' | 'interrupted';

export class PrinterError extends Error {
  override name = 'PrinterError';
  readonly trouble: PrinterTrouble;

  constructor(trouble: PrinterTrouble, message: string) {
    super(message);
    this.trouble = trouble;
  }
}

export class NoPrinterError extends PrinterError {
  override name = 'NoPrinterError';

  constructor() {
    super('unreachable', 'Printer not connected');
  }
}

/** Until printers can be paired there is none, and everybody who asks is told so. */
export const getPrinterStatus = (): { status: PrinterLinkStatus; printer: SavedPrinter | null } => ({
  status: 'disconnected',
  printer: null,
});

export const loadSavedPrinter = async (): Promise<SavedPrinter | null> => null;

/** Whether the remembered printer can be written to. */
export const reconnectSaved = async (): Promise<boolean> => false;

export async function sendRaw(_job: Uint8Array, _onProgress?: (percent: number) => void): Promise<void> {
  throw new NoPrinterError();
}

export async function loadPrinterSettings(): Promise<PrinterSettings> {
  let stored: Partial<Record<keyof PrinterSettings, unknown>> | null = null;
  try {
    stored = JSON.parse((await keyValue.get('@kvr_label_printer_settings')) ?? 'null');
  } catch {
    // The usual roll prints well enough.
  }
  return { gapMm: num(stored?.gapMm, 2), density: num(stored?.density, 8) };
}

/** A job in the printer's language, one byte for each letter. */
export const textToBytes = (text: string): Uint8Array =>
  Uint8Array.from({ length: text.length }, (_, at) => text.charCodeAt(at) & 0xff);
