import { holdReload } from '../foundation/turns/reloadGuard';
import { connectSavedPrinter, sendRaw } from './labelPrinter';
import { loadPrinterSettings, type PrinterSettings } from './printerSettings';

/**
 * Prints on the phone's label printer. Everything that prints labels has to use this. It connects to the printer,
 * calls `build` with the roll settings, and sends the job that `build` returns. Throws a PrinterError that says
 * what is wrong with the printer, or whatever `build` throws. `onProgress` gets the percentage.
 */
export async function printLabels(
  build: (roll: PrinterSettings) => Uint8Array | Promise<Uint8Array>,
  onProgress?: (percent: number) => void,
): Promise<void> {
  // An update would restart the app in the middle of a label.
  const release = holdReload();
  try {
    await connectSavedPrinter();
    await sendRaw(await build(await loadPrinterSettings()), onProgress);
  } finally {
    release();
  }
}
