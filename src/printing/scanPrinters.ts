import { bluetooth } from '../platform/bluetooth';

/** A device nearby. `signal` is null if the phone does not report its strength. */
export type FoundPrinter = { id: string; name: string; signal: number | null };

export async function requireBluetooth(): Promise<void> {
  if (!(await bluetooth.requestPermission())) throw new Error('Bluetooth permission denied');
  if (!(await bluetooth.isOn())) throw new Error('Bluetooth is off — switch it on and try again');
}

let end = (): void => {};

/** Ends a search early. While the phone is searching, connecting is slow or fails. */
export const stopPrinterScan = (): void => end();

/** Reports all devices nearby that have a name, the strongest signal first, each time another one is found. */
export async function scanPrinters(onFound: (found: FoundPrinter[]) => void, ms = 8000): Promise<void> {
  await requireBluetooth();
  const found = new Map<string, FoundPrinter>();
  let stop = (): void => {};
  try {
    await new Promise<void>((resolve, reject) => {
      end();
      end = resolve;
      setTimeout(resolve, ms);
      stop = bluetooth.search(({ id, name, signal }) => {
        // Phones report a device several times a second. If the rows moved each time, taps would miss them.
        if (!name.trim() || found.has(id)) return;
        found.set(id, { id, name: name.trim(), signal });
        onFound([...found.values()].sort((one, other) => (other.signal ?? -999) - (one.signal ?? -999)));
      }, reject);
    });
  } finally {
    stop();
  }
}
