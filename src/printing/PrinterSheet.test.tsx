import { act, render, screen, waitFor } from '@testing-library/react-native';
import { press } from '../../tests/fingers';
import { GlobalCustomAlertHost } from '../foundation/alerts/GlobalCustomAlertHost';
import { keepToken } from '../foundation/session/token';
import { bluetooth, demoPrinters } from '../platform/bluetooth.web';
import { forgetPrinter } from './labelPrinter';
import { LABEL_ROLLS } from './labelRolls';
import { PrinterSheet } from './PrinterSheet';

const { counter } = demoPrinters;
const FULL = LABEL_ROLLS[2]!;

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  await forgetPrinter();
  counter.switchOn();
  counter.labels = [];
  await render(
    <>
      <PrinterSheet visible roll={FULL} onClose={() => {}} />
      <GlobalCustomAlertHost />
    </>,
  );
});

test('a printer can be paired, adjusted to its roll, tested and forgotten', async () => {
  expect(screen.getByRole('button', { name: /^Test print/ })).toBeDisabled();
  await press('Scan for printers');
  await press('Connect Counter Label Printer');
  await screen.findByText('Connected');
  expect(screen.queryByRole('button', { name: 'Connect Godown Label Printer' })).toBeNull();
  expect(screen.getByText('Link: MTU 247 · no-ack writes')).toBeTruthy();

  for (const _ of [1, 2, 3]) await press('One more Gap between labels');
  for (const _ of Array(8)) await press('One less Darkness');
  expect(screen.getByRole('button', { name: 'One less Darkness' })).toBeDisabled();
  await press('Test print (1 label on 100×150 mm)');
  await press('Print Test Label');
  await waitFor(() => expect(counter.labels).toHaveLength(1));
  expect(counter.labels[0]).toMatchObject({ widthMm: 100, heightMm: 150 });
  expect(counter.labels[0]!.picture).toContain('>100x150 mm  gap 3.5  density 0<');
  await waitFor(() => expect(office.shop.labelPrints).toHaveLength(1));
  expect(office.shop.labelPrints[0]!.fields).toMatchObject({
    product_name: 'Printer Test Page',
    label_type: 'Test (100×150 mm)',
    is_test_print: '1',
  });

  await press('Forget Counter Label Printer');
  await screen.findByRole('button', { name: 'Scan for printers' });
});

test('a failed scan, connection or test print says why it failed', async () => {
  jest.spyOn(bluetooth, 'isOn').mockResolvedValueOnce(false);
  await press('Scan for printers');
  await screen.findByText('Bluetooth is off — switch it on and try again');
  await press('OK');

  await press('Scan for printers');
  await press('Connect Counter Label Printer');
  await screen.findByText('Connected');
  await act(() => counter.switchOff());
  await press('Connect');
  await screen.findByText('Could not connect');
  await press('OK');
  await press(/^Test print/);
  await press('Print Test Label');
  await screen.findByText(/^Printer not connected\./);
  expect(office.shop.labelPrints).toEqual([]);
});
