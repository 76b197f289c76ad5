import { PermissionsAndroid, Platform } from 'react-native';
import type * as Library from 'react-native-ble-plx';
import { answerWithin, nativeLibrary } from './nativeLibrary';

const Ble = nativeLibrary<typeof Library>(['BlePlx'], () => require('react-native-ble-plx'));

/** A device in the air. It may keep its name to itself, or the phone how well it hears it. */
export type NearbyDevice = { id: string; name: string; signal: number | null };

/** Where a device takes what is written to it, and how. */
export type Inlet = {
  service: string;
  characteristic: string;
  withResponse: boolean;
  withoutResponse: boolean;
};

export type Connection = {
  /** What the device calls itself; may be empty. */
  name: string;
  /** How many bytes travel in one packet, three of them the packet's own. */
  packetSize: number;
  inlets: Inlet[];
  isOpen(): Promise<boolean>;
  /** Waits for the device to acknowledge where that is the only way. */
  write(to: Inlet, bytes: Uint8Array): Promise<void>;
  close(): Promise<void>;
};

const NO_ANSWER = 'No answer from the device. Is it on and close by?';
const LOST = 'The connection to the device was lost.';

/** The library's own words speak of operations and GATT. Whatever is not here reads as unknown. */
const words = () =>
  ({
    [Ble.BleErrorCode.UnknownError]: 'Bluetooth failed. Try again.',
    // Also what a connection that takes too long ends with.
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
/** A printer may finish its labels before it answers. Some phones never say that a device is gone. */
const ANSWER_MS = 35_000;
const CLOSE_MS = 3000;
const LARGEST_PACKET = 512;

let manager: Library.BleManager | null = null;
const central = (): Library.BleManager =>
  (manager ??= new Ble.BleManager({ errorCodesToMessagesMapping: words() }));

/** A device may refuse, or stay at its small packets. */
async function packetSizeOf(id: string, known = 23): Promise<number> {
  const { mtu } = await central()
    .requestMTUForDevice(id, LARGEST_PACKET)
    .catch(() => ({ mtu: 0 }));
  return Math.max(known, mtu);
}

async function inletsOf(id: string): Promise<Inlet[]> {
  await central().discoverAllServicesAndCharacteristicsForDevice(id);
  const services = await central().servicesForDevice(id);
  const found = await Promise.all(services.map(({ uuid }) => central().characteristicsForDevice(id, uuid)));
  return found.flat().map((one) => ({
    service: one.serviceUUID,
    characteristic: one.uuid,
    withResponse: one.isWritableWithResponse,
    withoutResponse: one.isWritableWithoutResponse,
  }));
}

async function write(id: string, { service, characteristic, withoutResponse }: Inlet, bytes: Uint8Array) {
  const value = btoa(String.fromCharCode(...bytes));
  if (withoutResponse)
    await central().writeCharacteristicWithoutResponseForDevice(id, service, characteristic, value);
  else await central().writeCharacteristicWithResponseForDevice(id, service, characteristic, value);
}

/** Whatever a device refuses of this, it can be written to. */
async function setUp(id: string): Promise<Pick<Connection, 'packetSize' | 'inlets'>> {
  const first = await packetSizeOf(id);
  const inlets = await inletsOf(id);
  const packetSize = first < 100 ? await packetSizeOf(id, first) : first;
  await central()
    .requestConnectionPriorityForDevice(id, Ble.ConnectionPriority.High)
    .catch(() => {});
  return { packetSize, inlets };
}

let searches = 0;

/** The phone's Bluetooth. Every call ends, also where the phone or the device never answers. */
export const bluetooth = {
  /** Asks the person, where the phone has not been told yet. */
  async mayUse(): Promise<boolean> {
    const { BLUETOOTH_SCAN, BLUETOOTH_CONNECT, ACCESS_FINE_LOCATION } = PermissionsAndroid.PERMISSIONS;
    const needed =
      Number(Platform.Version) >= 31 ? [BLUETOOTH_SCAN, BLUETOOTH_CONNECT] : [ACCESS_FINE_LOCATION];
    const answers = await PermissionsAndroid.requestMultiple(needed);
    return needed.every((permission) => answers[permission] === PermissionsAndroid.RESULTS.GRANTED);
  },

  isOn: async (): Promise<boolean> =>
    (await answerWithin(ANSWER_MS, central().state())) === Ble.State.PoweredOn,

  /** Reports each device whenever it is heard, until the answered function is called or it fails. */
  search(onFound: (device: NearbyDevice) => void, onFailed: (error: Error) => void): () => void {
    const mine = ++searches;
    // The library would go on with an earlier search beside this one.
    const stop = () =>
      void central()
        .stopDeviceScan()
        .catch(() => {});
    stop();
    central()
      .startDeviceScan(null, { scanMode: Ble.ScanMode.LowLatency }, (error, device) => {
        if (error) onFailed(error);
        else if (device)
          onFound({ id: device.id, name: device.name ?? device.localName ?? '', signal: device.rssi });
      })
      .catch(onFailed);
    return () => {
      if (mine === searches) stop();
    };
  },

  /** Lets go of every device. */
  async close(): Promise<void> {
    const last = manager;
    manager = null;
    if (last) await answerWithin(CLOSE_MS, last.destroy());
  },

  /** `onLost` hears of the end of this connection, unless it was closed here. */
  async connect(id: string, onLost: () => void): Promise<Connection> {
    // Asked for along with the connection, a refused packet size would refuse the connection too.
    const connecting = central().connectToDevice(id, { timeout: CONNECT_MS });
    const { name } = await answerWithin(ANSWER_MS, connecting);
    const ending = central().onDeviceDisconnected(id, () => {
      ending.remove();
      onLost();
    });
    const close = async () => {
      ending.remove();
      await answerWithin(ANSWER_MS, central().cancelDeviceConnection(id));
    };
    try {
      return {
        name: name ?? '',
        ...(await answerWithin(ANSWER_MS, setUp(id))),
        isOpen: () => answerWithin(ANSWER_MS, central().isDeviceConnected(id)),
        write: (to, bytes) => answerWithin(ANSWER_MS, write(id, to, bytes)),
        close,
      };
    } catch (error) {
      await close().catch(() => {});
      throw error;
    }
  },
};
