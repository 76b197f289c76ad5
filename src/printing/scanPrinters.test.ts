import { bluetooth } from '../platform/bluetooth.web';
import { type FoundPrinter, scanPrinters, stopPrinterScan } from './scanPrinters';

const heard = (id: string, name: string, signal: number | null) => ({ id, name, signal });
const stop = jest.fn();
let search: jest.SpiedFunction<typeof bluetooth.search>;

beforeEach(() => {
  stop.mockClear();
  search = jest.spyOn(bluetooth, 'search');
});

test('devices with a name are listed once, the strongest signal first, and keep their place', async () => {
  search.mockImplementation((onFound) => {
    onFound(heard('a', ' Counter ', -70));
    onFound(heard('b', 'Godown', null));
    onFound(heard('c', ' ', -20));
    onFound(heard('d', 'Office', -60));
    onFound(heard('a', 'Counter', -50));
    return stop;
  });
  const lists: FoundPrinter[][] = [];
  await scanPrinters((found) => lists.push(found), 10);
  expect(lists.at(-1)).toEqual([
    heard('d', 'Office', -60),
    heard('a', 'Counter', -70),
    heard('b', 'Godown', null),
  ]);
  expect(lists).toHaveLength(3);
  expect(stop).toHaveBeenCalledTimes(1);
});

test('a search ends when the phone refuses it, or when it is stopped early', async () => {
  search.mockImplementation((_onFound, onFailed) => {
    queueMicrotask(() => onFailed(new Error('Switch Location on')));
    return stop;
  });
  await expect(scanPrinters(() => {})).rejects.toThrow('Switch Location on');
  search.mockImplementation(() => stop);
  const searching = scanPrinters(() => {}, 1e6);
  await new Promise(setImmediate);
  stopPrinterScan();
  await searching;
  expect(stop).toHaveBeenCalledTimes(2);
});
