import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { keyValue } from '../../platform/keyValue';
import { PrintStationCard } from './PrintStationCard';

const stored = async () => JSON.parse((await keyValue.get('@kvr_print_station')) ?? 'null') as unknown;

test('a phone can be set up to print slips, and the address of the printer can be checked', async () => {
  await render(<PrintStationCard />);
  const address = await screen.findByLabelText('Printer IP');
  const host = process.env.EXPO_PUBLIC_RECEIPT_PRINTER;
  expect(address).toHaveDisplayValue(host!);
  await fireEvent(screen.getByLabelText('Print Station'), 'valueChange', true);
  await fireEvent.press(screen.getByRole('button', { name: 'Check' }));
  await screen.findByText('Printer Found On Wi-Fi');

  await fireEvent.changeText(address, ' 10.0.0.9 ');
  expect(screen.queryByText('Printer Found On Wi-Fi')).toBeNull();
  await fireEvent.press(screen.getByRole('button', { name: 'Check' }));
  await screen.findByText('Printer Not Reachable. Is This Phone On The Shop Wi-Fi?');
  await waitFor(async () => expect(await stored()).toEqual({ enabled: true, host: '10.0.0.9', port: 9100 }));
  expect(office.shop.slips).toEqual([]);
});
