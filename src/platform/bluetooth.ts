import { PermissionsAndroid, Platform } from 'react-native';
import type * as Library from 'react-native-ble-plx';
import { nativeLibrary, withNativeTimeout } from './nativeLibrary';

const Ble = nativeLibrary<typeof Library>(['BlePlx'], () => require('react-native-ble-plx'));

/**
 * A device that a search has found. Its name may be empty; the signal strength (RSSI) is null where the phone
 * does not report it.
 */
export type NearbyDevice = { id: string; name: string; signal: number | null };

/** A characteristic of a device, and which kinds of write it supports. */
export type BluetoothCharacteristic = {
  service: string;
  characteristic: string;
  withResponse: boolean;
  withoutResponse: boolean;
};

export type Connection = {
  /** What the device calls itself; may be empty. */
  name: string;
  /** Bytes in one packet (MTU), three of which are its header. */
  packetSize: number;
  characteristics: BluetoothCharacteristic[];
  isOpen(): Promise<boolean>;
  /** Waits for an acknowledgement only where the device supports no other way to write. */
  write(to: BluetoothCharacteristic, bytes: Uint8Array): Promise<void>;
  close(): Promise<void>;
};

const NO_ANSWER = 'No answer from the device. Is it on and close by?';
const LOST = 'The connection to the device was lost.';

/** The library's own messages are too technical. Codes that are missing here count as unknown errors. */
const errorMessages = () =>
  ({
    [Ble.BleErrorCode.UnknownError]: 'Bluetooth failed. Try again.',
    // Also reported when connecting takes too long.
    [Ble.BleErrorCode.OperationCancelled]: NO_ANSWER,
    [Ble.BleErrorCode.OperationTimedOut]: NO_ANSWER,
    [Ble.BleErrorCode.DeviceConnectionFailed]: NO_ANSWER,
    [Ble.BleErrorCode.DeviceDisconnected]: LOST,
    [Ble.BleErrorCode.DeviceNotConnected]: LOST,
    [Ble.BleErrorCode.ScanStartFailed]: 'The phone cannot search again yet. Wait half a minute.',
    [Ble.BleErrorCode.LocationServicesDisabled]:
      'Switch Location on: without it this phone finds no Bluetooth devices.',
  }) as Library.BleManagerOptions['errorCodesToMessagesMapping'];

const CONNECT_MS = 12_000;
/** Long, because a printer may answer only after it has printed its labels. */
const ANSWER_MS = 35_000;
const CLOSE_MS = 3000;
const LARGEST_PACKET = 512;

let manager: Library.BleManager | null = null;
const getManager = (): Library.BleManager =>
  (manager ??= new Ble.BleManager({ errorCodesToMessagesMapping: errorMessages() }));

/** Asks for larger packets and returns their size. A device may refuse; the known size then stays. */
async function packetSizeOf(id: string, known = 23): Promise<number> {
  const { mtu } = await getManager()
    .requestMTUForDevice(id, LARGEST_PACKET)
    .catch(() => ({ mtu: 0 }));
  return Math.max(known, mtu);
}

async function discoverCharacteristics(id: string): Promise<BluetoothCharacteristic[]> {
  await getManager().discoverAllServicesAndCharacteristicsForDevice(id);
  const services = await getManager().servicesForDevice(id);
  const found = await Promise.all(
    services.map(({ uuid }) => getManager().characteristicsForDevice(id, uuid)),
  );
  return found.flat().map((one) => ({
    service: one.serviceUUID,
    characteristic: one.uuid,
    withResponse: one.isWritableWithResponse,
    withoutResponse: one.isWritableWithoutResponse,
  }));
}

async function write(
  id: string,
  { service, characteristic, withoutResponse }: BluetoothCharacteristic,
  bytes: Uint8Array,
) {
  const value = btoa(String.fromCharCode(...bytes));
  if (withoutResponse)
    await getManager().writeCharacteristicWithoutResponseForDevice(id, service, characteristic, value);
  else await getManager().writeCharacteristicWithResponseForDevice(id, service, characteristic, value);
}

/** Prepares a connection for printing. The device may refuse larger packets or more speed, and can still print. */
async function prepare(id: string): Promise<Pick<Connection, 'packetSize' | 'characteristics'>> {
  const first = await packetSizeOf(id);
  const characteristics = await discoverCharacteristics(id);
  const packetSize = first < 100 ? await packetSizeOf(id, first) : first;
  await getManager()
    .requestConnectionPriorityForDevice(id, Ble.ConnectionPriority.High)
    .catch(() => {});
  return { packetSize, characteristics };
}

let searches = 0;

/** The phone's Bluetooth. Every call has a time-out, because phones and devices do not always answer. */
export const bluetooth = {
  /** Asks for the permission, unless it has been given already. */
  async requestPermission(): Promise<boolean> {
    const { BLUETOOTH_SCAN, BLUETOOTH_CONNECT, ACCESS_FINE_LOCATION } = PermissionsAndroid.PERMISSIONS;
    const needed =
      Number(Platform.Version) >= 31 ? [BLUETOOTH_SCAN, BLUETOOTH_CONNECT] : [ACCESS_FINE_LOCATION];
    const answers = await PermissionsAndroid.requestMultiple(needed);
    return needed.every((permission) => answers[permission] === PermissionsAndroid.RESULTS.GRANTED);
  },

  isOn: async (): Promise<boolean> =>
    (await withNativeTimeout(ANSWER_MS, getManager().state())) === Ble.State.PoweredOn,

  /**
   * Calls `onFound` each time that a device is heard, until the returned function is called or the search fails.
   */
  search(onFound: (device: NearbyDevice) => void, onFailed: (error: Error) => void): () => void {
    const thisSearch = ++searches;
    // Otherwise the library would continue an earlier search beside this one.
    const stop = () =>
      void getManager()
        .stopDeviceScan()
        .catch(() => {});
    stop();
    getManager()
      .startDeviceScan(null, { scanMode: Ble.ScanMode.LowLatency }, (error, device) => {
        if (error) onFailed(error);
        else if (device)
          onFound({ id: device.id, name: device.name ?? device.localName ?? '', signal: device.rssi });
      })
      .catch(onFailed);
    return () => {
      if (thisSearch === searches) stop();
    };
  },

  /** Disconnects every device. */
  async close(): Promise<void> {
    const last = manager;
    manager = null;
    if (last) await withNativeTimeout(CLOSE_MS, last.destroy());
  },

  /** `onLost` is called when the connection ends, except after `close`. */
  async connect(id: string, onLost: () => void): Promise<Connection> {
    // The packet size is requested later, because a device that refuses it here would refuse the connection, too.
    const connecting = getManager().connectToDevice(id, { timeout: CONNECT_MS });
    const { name } = await withNativeTimeout(ANSWER_MS, connecting);
    const ending = getManager().onDeviceDisconnected(id, () => {
      ending.remove();
      onLost();
    });
    const close = async () => {
      ending.remove();
      await withNativeTimeout(ANSWER_MS, getManager().cancelDeviceConnection(id));
    };
    try {
      return {
        name: name ?? '',
        ...(await withNativeTimeout(ANSWER_MS, prepare(id))),
        isOpen: () => withNativeTimeout(ANSWER_MS, getManager().isDeviceConnected(id)),
        write: (to, bytes) => withNativeTimeout(ANSWER_MS, write(id, to, bytes)),
        close,
      };
    } catch (error) {
      await close().catch(() => {});
      throw error;
    }
  },
};
