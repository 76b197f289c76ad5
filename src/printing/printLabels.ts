import {
  getPrinterStatus,
  loadPrinterSettings,
  loadSavedPrinter,
  NoPrinterError,
  PrinterError,
  type PrinterSettings,
  reconnectSaved,
  sendRaw,
} from './labelPrinter';

/**
 * The one road to the label printer: finds the remembered one, has the job built for the roll in it, and
 * sends it when its turn comes. Throws a PrinterError that says why nothing came out, or what the
 * building threw. Progress is told in percent.
 */
export async function printLabels(
  build: (roll: PrinterSettings) => Uint8Array | Promise<Uint8Array>,
  onProgress?: (percent: number) => void,
): Promise<void> {
  if (!(getPrinterStatus().printer ?? (await loadSavedPrinter())))
    throw new PrinterError('unpaired', 'No label printer paired. Pair it on the Labels page first.');
  if (!(await reconnectSaved())) throw new NoPrinterError();
  await sendRaw(await build(await loadPrinterSettings()), onProgress);
}
