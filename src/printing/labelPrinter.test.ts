import { readLabel } from '../../tests/readLabel';
import { mayReload } from '../foundation/turns/reloadGuard';
import { bluetooth, demoPrinters } from '../platform/bluetooth.web';
import { keyValue } from '../platform/keyValue';
import {
  connectPrinter,
  connectSavedPrinter,
  disconnectPrinter,
  forgetPrinter,
  sendRaw,
  usePrinterLink,
} from './labelPrinter';
import { printLabels } from './printLabels';
import { savePrinterSettings } from './printerSettings';
import { labelJobHeader, tsplJob } from './tspl';

const { counter, godown } = demoPrinters;
const COUNTER = { id: 'counter', name: 'Counter' };
const GODOWN = { id: 'godown', name: 'Godown' };

const label = (code: string): Uint8Array =>
  tsplJob([
    ...labelJobHeader(50, 25, { gapMm: 2, density: 8 }),
    'CLS',
    `QRCODE 16,14,M,5,A,0,"${code}"`,
    'PRINT 1,1',
  ]);

/** A job with picture data, most of which looks like line ends. */
function picture(bytes: number): Uint8Array {
  const dots = String.fromCharCode(10).repeat(bytes);
  return tsplJob(['SIZE 100 mm,150 mm', 'CLS', `BITMAP 0,0,100,${bytes / 100},0,${dots}`, 'PRINT 1,1']);
}

const statusNow = () => usePrinterLink.getState().status;
const codes = (printer = counter) => printer.labels.map(readLabel);

beforeEach(async () => {
  await forgetPrinter();
  for (const printer of [counter, godown]) {
    printer.switchOn();
    printer.labels = [];
  }
});

test('jobs that are sent at once are printed one after the other', async () => {
  await connectPrinter(GODOWN);
  const jobs = ['KVR-LOT:01001', 'KVR-LOT:01002', 'KVR-LOT:01003'];
  await Promise.all(jobs.map((code) => printLabels(() => label(code))));
  expect(codes(godown)).toEqual(jobs);
  expect(statusNow()).toBe('connected');
});

test.each([
  ['takes packets as they come', COUNTER, 20_000],
  ['acknowledges each of its small packets', GODOWN, 1000],
])('a picture reaches a printer that %s', async (_, found, bytes) => {
  await connectPrinter(found);
  const told: number[] = [];
  await sendRaw(picture(bytes), (percent) => told.push(percent));
  await sendRaw(label('NEXT'));
  expect(codes(demoPrinters[found.id as 'counter'])).toEqual(['', 'NEXT']);
  expect(told.at(-1)).toBe(100);
  expect(new Set(told).size).toBe(told.length);
});

test('after a restart, the phone prints on the printer that it remembers', async () => {
  await connectPrinter(COUNTER);
  await disconnectPrinter();
  usePrinterLink.setState({ printer: null });
  await savePrinterSettings({ gapMm: 3.5, density: 9 });
  const build = jest.fn(() => label(mayReload() ? 'CUT OFF' : 'AGAIN'));
  await printLabels(build);
  expect(build).toHaveBeenCalledWith({ gapMm: 3.5, density: 9 });
  expect(codes()).toEqual(['AGAIN']);
  expect(mayReload()).toBe(true);
});

test('connecting a new printer disconnects the old one, and switching that one off changes nothing', async () => {
  await connectPrinter(GODOWN);
  await connectPrinter(COUNTER);
  expect(godown.isLinked).toBe(false);
  godown.switchOff();
  expect(statusNow()).toBe('connected');
  await sendRaw(label('HERE'));
  expect(codes()).toEqual(['HERE']);
  counter.switchOff();
  expect(statusNow()).toBe('disconnected');
});

describe('the error says what is wrong:', () => {
  const print = () => printLabels(() => label('LATE'));

  test('no printer was ever paired', async () => {
    await expect(print()).rejects.toMatchObject({ trouble: 'unpaired' });
  });

  test('the printer is off, and it prints once it is on again', async () => {
    await connectPrinter(COUNTER);
    counter.switchOff();
    await expect(sendRaw(label('LOST'))).rejects.toMatchObject({ message: 'Printer not connected' });
    await expect(print()).rejects.toMatchObject({
      trouble: 'unreachable',
      message: 'Printer not connected. No answer from the device. Is it on and close by?',
    });
    counter.switchOn();
    await print();
    expect(codes()).toEqual(['LATE']);
  });

  test('Bluetooth is off or not permitted', async () => {
    await connectPrinter(COUNTER);
    await disconnectPrinter();
    jest.spyOn(bluetooth, 'requestPermission').mockResolvedValueOnce(false);
    await expect(print()).rejects.toThrow('Bluetooth permission denied');
    jest.spyOn(bluetooth, 'isOn').mockResolvedValueOnce(false);
    await expect(print()).rejects.toThrow('Bluetooth is off');
    expect(statusNow()).toBe('disconnected');
  });

  test('the connection is lost during a job, and the next job is complete', async () => {
    await connectPrinter(COUNTER);
    counter.bytesUntilBreak = 5000;
    await expect(sendRaw(picture(20_000))).rejects.toMatchObject({
      trouble: 'interrupted',
      message: 'The connection to the device was lost. Switch the printer off and on, then print again.',
    });
    expect(statusNow()).toBe('disconnected');
    counter.switchOn();
    await print();
    expect(codes()).toEqual(['LATE']);
  });

  test('the printer no longer responds, and does not block the next job', async () => {
    await connectPrinter(COUNTER);
    counter.isSilent = true;
    jest.useFakeTimers();
    const first = sendRaw(picture(2000)).catch((error: unknown) => error);
    await jest.advanceTimersByTimeAsync(60_000);
    jest.useRealTimers();
    expect(await first).toMatchObject({ trouble: 'interrupted' });
    counter.switchOn();
    await print();
    expect(codes()).toEqual(['LATE']);
  });
});

test('a device that is not a printer is disconnected again', async () => {
  await expect(connectPrinter({ id: 'band', name: 'Band' })).rejects.toThrow('not a BLE printer?');
  expect(usePrinterLink.getState()).toMatchObject({ status: 'disconnected', printer: null });
});

test('a printer that is forgotten while it is connecting stays forgotten', async () => {
  const linking = connectPrinter(COUNTER);
  await new Promise<void>((resolve) => {
    const unsubscribe = usePrinterLink.subscribe(({ status }) => {
      if (status !== 'connecting') return;
      unsubscribe();
      resolve();
    });
  });
  await forgetPrinter();
  await expect(linking).rejects.toThrow('Could not connect');
  expect(usePrinterLink.getState()).toMatchObject({ status: 'disconnected', printer: null });
  expect(counter.isLinked).toBe(false);
  await expect(connectSavedPrinter()).rejects.toMatchObject({ trouble: 'unpaired' });
  expect(await keyValue.get('@kvr_label_printer')).toBeNull();
});
