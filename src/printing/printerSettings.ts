import { readStoredValue, storeValue } from '../foundation/storage/storedValue';
import { num } from '../foundation/texts/numbers';

/** Settings for this phone's label roll: the gap between two labels in millimetres, and how dark to print. */
export type PrinterSettings = { gapMm: number; density: number };

const KEY = '@kvr_label_printer_settings';
export const DEFAULT_SETTINGS: PrinterSettings = { gapMm: 2, density: 8 };

export async function loadPrinterSettings(): Promise<PrinterSettings> {
  const stored = await readStoredValue<Partial<Record<keyof PrinterSettings, unknown>>>(KEY);
  return {
    gapMm: num(stored?.gapMm, DEFAULT_SETTINGS.gapMm),
    density: num(stored?.density, DEFAULT_SETTINGS.density),
  };
}

export const savePrinterSettings = (settings: PrinterSettings): Promise<void> => storeValue(KEY, settings);
