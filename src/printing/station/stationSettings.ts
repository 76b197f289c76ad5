import { create } from 'zustand';
import { RECEIPT_PRINTER } from '../../foundation/config';
import { inTurn } from '../../foundation/turns/inTurn';
import { keepValue, keptValue } from '../../foundation/storage/keptValue';

export type StationSettings = {
  /** This phone prints the shop's slips. */
  enabled: boolean;
  /** The receipt printer in the shop's network. */
  host: string;
  port: number;
};

const KEY = '@kvr_print_station';
const next = inTurn();

/** None until the phone has been read. */
export const useStationSettings = create<{ settings: StationSettings | null }>(() => ({ settings: null }));

/** Slips that this phone should have printed by now, and why it has not. */
export const useWaitingSlips = create<{ count: number; why: string }>(() => ({ count: 0, why: '' }));

/** "2 slips wait. The receipt printer cannot be reached."; empty when none does. */
export const waitingText = ({ count, why }: { count: number; why: string }): string =>
  count ? `${count} ${count === 1 ? 'slip waits' : 'slips wait'}. ${why}` : '';

export async function loadStationSettings(): Promise<void> {
  if (useStationSettings.getState().settings) return;
  const stored = await keptValue<Partial<StationSettings>>(KEY);
  const settings = { enabled: false, host: RECEIPT_PRINTER, port: 9100, ...stored };
  // Somebody may have changed them meanwhile.
  useStationSettings.setState((now) => (now.settings ? now : { settings }));
}

export function saveStationSettings(settings: StationSettings): void {
  useStationSettings.setState({ settings });
  void next(() => keepValue(KEY, settings));
}
