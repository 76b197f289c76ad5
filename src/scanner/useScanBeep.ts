import { useEffect } from 'react';
import errFile from '../../assets/sounds/scan_err.wav';
import okFile from '../../assets/sounds/scan_ok.wav';
import { haptics } from '../platform/haptics';
import { nativeModules } from '../platform/nativeModules';
import { mixWithOthers, type ShortSound, shortSound } from '../platform/shortSound';

export type ScanBeep = { ok(): void; err(): void };

let sounds: Record<keyof ScanBeep, ShortSound> | undefined;

const load = () => (sounds ??= { ok: shortSound(okFile), err: shortSound(errFile) });

function beep(kind: keyof ScanBeep): void {
  try {
    if (nativeModules.scanBeep) nativeModules.scanBeep.beep(kind, 1);
    else load()[kind].play();
  } catch {
    // A scan counts without its sound.
  }
}

const scanBeep: ScanBeep = {
  ok() {
    beep('ok');
    haptics.success();
  },
  err() {
    beep('err');
    haptics.warning();
  },
};

/** The two sounds of a scan, each with its haptic. They are loaded when a scanner first opens. */
export function useScanBeep(): ScanBeep {
  useEffect(() => {
    if (nativeModules.scanBeep) return;
    void mixWithOthers();
    load();
  }, []);
  return scanBeep;
}
