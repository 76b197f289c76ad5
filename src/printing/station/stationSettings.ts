import { create } from 'zustand';
import { RECEIPT_PRINTER_ADDRESS } from '../../foundation/config';
import { createMutex } from '../../foundation/turns/createMutex';
import { readStoredValue, storeValue } from '../../foundation/storage/storedValue';

export type StationSettings = {
  /** Whether this phone prints the shop's slips. */
  enabled: boolean;
  /** The address of the receipt printer in the shop's network. */
  host: string;
  port: number;
};

const KEY = '@kvr_print_station';
const saveInTurn = createMutex();

/** Null until the settings have been read. */
export const useStationSettings = create<{ settings: StationSettings | null }>(() => ({ settings: null }));

/** The slips that this phone could not print yet, and why. */
export const useWaitingSlips = create<{ count: number; why: string }>(() => ({ count: 0, why: '' }));

/** "2 slips wait. The receipt printer cannot be reached."; empty if none are waiting. */
export const waitingSlipsText = ({ count, why }: { count: number; why: string }): string =>
  count ? `${count} ${count === 1 ? 'slip waits' : 'slips wait'}. ${why}` : '';

export async function loadStationSettings(): Promise<void> {
  if (useStationSettings.getState().settings) return;
  const stored = await readStoredValue<Partial<StationSettings>>(KEY);
  const settings = { enabled: false, host: RECEIPT_PRINTER_ADDRESS, port: 9100, ...stored };
  // The settings may have been changed meanwhile.
  useStationSettings.setState((now) => (now.settings ? now : { settings }));
}

export function saveStationSettings(settings: StationSettings): void {
  useStationSettings.setState({ settings });
  void saveInTurn(() => storeValue(KEY, settings));
}
