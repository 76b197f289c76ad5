import { holdReload } from '../foundation/turns/reloadGuard';
import { linkUp, sendRaw } from './labelPrinter';
import { loadPrinterSettings, type PrinterSettings } from './printerSettings';

/**
 * The one road to the label printer: links up the remembered one, has the job built for the roll in it,
 * and sends it when its turn comes. Throws a PrinterError that says why nothing came out, or what the
 * building threw. Progress is told in percent.
 */
export async function printLabels(
  build: (roll: PrinterSettings) => Uint8Array | Promise<Uint8Array>,
  onProgress?: (percent: number) => void,
): Promise<void> {
  // An update would restart the app in the middle of a label.
  const release = holdReload();
  try {
    await linkUp();
    await sendRaw(await build(await loadPrinterSettings()), onProgress);
  } finally {
    release();
  }
}
