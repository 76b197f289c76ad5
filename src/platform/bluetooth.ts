import { NativeModules, PermissionsAndroid, Platform } from 'react-native';
import {
  BleErrorCode,
  BleManager,
  type BleManagerOptions,
  ConnectionPriority,
  ScanMode,
} from 'react-native-ble-plx';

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

/** The library's own words speak of operations and GATT. Whatever is not here reads as unknown. */
const WORDS = {
  [BleErrorCode.UnknownError]: 'Bluetooth failed. Try again.',
  // Also what a connection that takes too long ends with.
  [BleErrorCode.OperationCancelled]: NO_ANSWER,
  [BleErrorCode.OperationTimedOut]: NO_ANSWER,
  [BleErrorCode.DeviceConnectionFailed]: NO_ANSWER,
  [BleErrorCode.DeviceDisconnected]: 'The connection to the device was lost.',
  [BleErrorCode.DeviceNotConnected]: 'The connection to the device was lost.',
  [BleErrorCode.ScanStartFailed]: 'The phone cannot search again yet. Wait half a minute.',
  [BleErrorCode.LocationServicesDisabled]:
    'Switch Location on: without it this phone finds no Bluetooth devices.',
} as BleManagerOptions['errorCodesToMessagesMapping'];

const CONNECT_MS = 12_000;
const LARGEST_PACKET = 512;

let manager: BleManager | null = null;
function central(): BleManager {
  if (!NativeModules.BlePlx) throw new Error('Bluetooth module missing');
  manager ??= new BleManager({ errorCodesToMessagesMapping: WORDS });
  return manager;
}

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

let searches = 0;

export const bluetooth = {
  /** Asks the person, where the phone has not been told yet. */
  async mayUse(): Promise<boolean> {
    const { BLUETOOTH_SCAN, BLUETOOTH_CONNECT, ACCESS_FINE_LOCATION } = PermissionsAndroid.PERMISSIONS;
    const needed =
      Number(Platform.Version) >= 31 ? [BLUETOOTH_SCAN, BLUETOOTH_CONNECT] : [ACCESS_FINE_LOCATION];
    const answers = await PermissionsAndroid.requestMultiple(needed);
    return needed.every((permission) => answers[permission] === PermissionsAndroid.RESULTS.GRANTED);
  },

  isOn: async (): Promise<boolean> => (await central().state()) === 'PoweredOn',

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
      .startDeviceScan(null, { scanMode: ScanMode.LowLatency }, (error, device) => {
        if (error) onFailed(error);
        else if (device)
          onFound({ id: device.id, name: device.name ?? device.localName ?? '', signal: device.rssi });
      })
      .catch(onFailed);
    return () => {
      if (mine === searches) stop();
    };
  },

  /** `onLost` hears of the end of this connection, unless it was closed here. */
  async connect(id: string, onLost: () => void): Promise<Connection> {
    // Asked for along with the connection, a refused packet size would refuse the connection too.
    const device = await central().connectToDevice(id, { timeout: CONNECT_MS });
    const ending = central().onDeviceDisconnected(id, () => {
      ending.remove();
      onLost();
    });
    const close = async () => {
      ending.remove();
      await central().cancelDeviceConnection(id);
    };
    try {
      let packetSize = await packetSizeOf(id);
      const inlets = await inletsOf(id);
      if (packetSize < 100) packetSize = await packetSizeOf(id, packetSize);
      await central()
        .requestConnectionPriorityForDevice(id, ConnectionPriority.High)
        .catch(() => {});
      return {
        name: device.name ?? '',
        packetSize,
        inlets,
        isOpen: () => central().isDeviceConnected(id),
        async write({ service, characteristic, withoutResponse }, bytes) {
          const value = btoa(String.fromCharCode(...bytes));
          if (withoutResponse)
            await central().writeCharacteristicWithoutResponseForDevice(id, service, characteristic, value);
          else await central().writeCharacteristicWithResponseForDevice(id, service, characteristic, value);
        },
        close,
      };
    } catch (error) {
      await close().catch(() => {});
      throw error;
    }
  },
};
