import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { settle } from '../../tests/settle';
import { fetchPosCatalog } from '../catalogue/catalogue';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { keepToken } from '../foundation/session/token';
import { permitCamera } from '../platform/Camera.web';
import { haptics } from '../platform/haptics';
import { BarcodeScannerModal } from './BarcodeScannerModal';

type Props = Parameters<typeof BarcodeScannerModal>[0];

let products: CatalogProduct[];
const onClose = jest.fn();
const onScannedProduct = jest.fn();

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  ({ products } = await fetchPosCatalog(true));
  onClose.mockReset();
  onScannedProduct.mockReset();
});

const open = (props: Partial<Props> = {}) =>
  render(
    <BarcodeScannerModal
      visible
      products={products}
      onClose={onClose}
      onScannedProduct={onScannedProduct}
      {...props}
    />,
  );

async function show(code: string) {
  const camera = screen.getByLabelText('Code in front of the camera');
  await fireEvent.changeText(camera, code);
  await fireEvent(camera, 'submitEditing');
}

const pause = (ms: number) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));

test('scans one product after the other until the person is done', async () => {
  const error = jest.spyOn(haptics, 'warning');
  await open();
  const [first, second] = products;
  await show(` ${first!.id} `);
  expect(await screen.findByText(`✅ Added: ${first!.name}`)).toBeVisible();
  await pause(260);
  await show('no such code');
  expect(await screen.findByText('⚠️ Unknown Barcode: no such code')).toBeVisible();
  expect(error).toHaveBeenCalledTimes(1);
  await pause(260);
  await show(String(second!.id));
  await show('  ');
  expect(await screen.findByText('2 added')).toBeVisible();
  expect(onScannedProduct.mock.calls.map(([{ id }]) => id)).toEqual([first!.id, second!.id]);
  expect(onClose).not.toHaveBeenCalled();
  await fireEvent.press(screen.getByRole('button', { name: /Done · View Cart \(2 Added\)/ }));
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('of equal packs that come quickly one after another none is given away', async () => {
  await open();
  const { id, name } = products[0]!;
  await show(String(id));
  await screen.findByText(`✅ Added: ${name}`);
  await pause(420);
  await show(String(id));
  await screen.findByText(`${name} is counted once. Another pack?`);
  expect(onScannedProduct).toHaveBeenCalledTimes(1);
  await fireEvent.press(screen.getByRole('button', { name: 'Add one more' }));
  expect(await screen.findByText('2 added')).toBeVisible();
  expect(onScannedProduct).toHaveBeenCalledTimes(2);
});

test('a clock that is set back while the camera is open holds up nobody', async () => {
  const [first, second] = products;
  await open();
  await show(String(first!.id));
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() - 600_000);
  await pause(260);
  await show(String(second!.id));
  expect(await screen.findByText('2 added')).toBeVisible();
  clock.mockRestore();
});

test('a code that the phone does not know is named until the back office has answered', async () => {
  const answer = office.faults.hold('kq_scan_barcode');
  await open({ products: [] });
  const { barcode, name } = office.shop.products.find((product) => product.barcode)!;
  await show(barcode);
  expect(await screen.findByText(`Looking up ${barcode}…`)).toBeVisible();
  answer();
  expect(await screen.findByText(`✅ Added: ${name}`)).toBeVisible();
  expect(screen.getByText('Point camera at product barcode')).toBeVisible();
});

test('single scanning closes after the first product and takes no second one', async () => {
  await open({ singleScan: true });
  await show(String(products[0]!.id));
  await waitFor(() => expect(onScannedProduct).toHaveBeenCalledTimes(1));
  await show(String(products[1]!.id));
  await waitFor(() => expect(onClose).toHaveBeenCalledTimes(1));
  expect(onScannedProduct).toHaveBeenCalledTimes(1);
});

test('a page that judges the scans itself is quoted, and nothing counts as added', async () => {
  onScannedProduct.mockReturnValue({ ok: false, text: 'Not in this order' });
  await open();
  await show(String(products[0]!.id));
  expect(await screen.findByText('Not in this order')).toBeVisible();
  expect(screen.queryByText('1 added')).toBeNull();
  expect(screen.queryByText(/Recently Scanned/)).toBeNull();
});

test.each([
  ['the scanner was closed', { visible: false }],
  ['another bill came to the front', { destination: 'bill_2' }],
])('a code that is resolved after %s sells nothing', async (_, change) => {
  const answer = office.faults.hold('kq_scan_barcode');
  let alter: (props: Partial<Props>) => void = () => {};
  function Page() {
    const [props, setProps] = useState<Partial<Props>>({ destination: 'bill_1' });
    alter = setProps;
    return (
      <BarcodeScannerModal
        visible
        products={[]}
        onClose={onClose}
        onScannedProduct={onScannedProduct}
        {...props}
      />
    );
  }
  await render(<Page />);
  const barcode = office.shop.products.find((product) => product.barcode)!.barcode;
  await show(barcode);
  await act(() => alter(change));
  await settle(answer);
  expect(office.requests).toContain('kq_scan_barcode');
  expect(onScannedProduct).not.toHaveBeenCalled();
  if (!('visible' in change)) expect(screen.getByText(`⚠️ Scan Error: ${barcode}`)).toBeVisible();
});

test('asks for the camera only once the phone has said that it may not be used', async () => {
  permitCamera(null);
  await open();
  expect(screen.queryByText('Camera Permission Needed')).toBeNull();
  await act(() => permitCamera(false));
  expect(screen.queryByLabelText('Code in front of the camera')).toBeNull();
  await fireEvent.press(screen.getByRole('button', { name: 'Grant Camera Access' }));
  expect(await screen.findByLabelText('Code in front of the camera')).toBeVisible();
});
