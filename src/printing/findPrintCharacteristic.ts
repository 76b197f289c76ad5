import type { BluetoothCharacteristic } from '../platform/bluetooth';

/** The Bluetooth service and characteristic that common label printers use for print jobs, the most common first. */
const KNOWN_PRINT_CHARACTERISTICS = [
  ['000018f0-0000-1000-8000-00805f9b34fb', '00002af1-0000-1000-8000-00805f9b34fb'],
  ['49535343-fe7d-4ae5-8fa9-9fafd205e455', '49535343-8841-43f4-a8d4-ecbe34729bb3'],
  ['0000ff00-0000-1000-8000-00805f9b34fb', '0000ff02-0000-1000-8000-00805f9b34fb'],
  ['e7810a71-73ae-499d-8c15-faa9aef0c3f2', 'bef8d6c9-9c21-4c9e-b632-bd58c1009f9f'],
  ['0000ffe0-0000-1000-8000-00805f9b34fb', '0000ffe1-0000-1000-8000-00805f9b34fb'],
];

/** Finds the Bluetooth characteristic to which this printer's jobs have to be written. */
export function findPrintCharacteristic(characteristics: BluetoothCharacteristic[]): BluetoothCharacteristic {
  const usable = characteristics.filter(
    ({ withResponse, withoutResponse }) => withResponse || withoutResponse,
  );
  const known = KNOWN_PRINT_CHARACTERISTICS.map(([service, characteristic]) =>
    usable.find(
      (one) => one.service.toLowerCase() === service && one.characteristic.toLowerCase() === characteristic,
    ),
  );
  const found = known.find(Boolean) ?? usable.find(({ withoutResponse }) => withoutResponse) ?? usable[0];
  if (!found) throw new Error('This device has no writable characteristic — not a BLE printer?');
  return found;
}
