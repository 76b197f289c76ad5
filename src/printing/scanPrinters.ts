import { bluetooth } from '../platform/bluetooth';

/** One that is nearby; the phone may not say how well it hears it. */
export type FoundPrinter = { id: string; name: string; signal: number | null };

export async function mayUseBluetooth(): Promise<void> {
  if (!(await bluetooth.mayUse())) throw new Error('Bluetooth permission denied');
  if (!(await bluetooth.isOn())) throw new Error('Bluetooth is off — switch it on and try again');
}

let end = (): void => {};

/** Ends a search early: while the phone listens for everybody, connections come about slowly or not at all. */
export const endScan = (): void => end();

/** Tells of everything nearby that has a name, strongest signal first, whenever one is heard. */
export async function scanPrinters(onFound: (found: FoundPrinter[]) => void, ms = 8000): Promise<void> {
  await mayUseBluetooth();
  const found = new Map<string, FoundPrinter>();
  let stop = (): void => {};
  try {
    await new Promise<void>((resolve, reject) => {
      end();
      end = resolve;
      setTimeout(resolve, ms);
      stop = bluetooth.search(({ id, name, signal }) => {
        // Phones report a device several times a second: rows that change places are missed by the finger.
        if (!name.trim() || found.has(id)) return;
        found.set(id, { id, name: name.trim(), signal });
        onFound([...found.values()].sort((one, other) => (other.signal ?? -999) - (one.signal ?? -999)));
      }, reject);
    });
  } finally {
    stop();
  }
}
