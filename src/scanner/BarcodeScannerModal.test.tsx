import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { settle } from '../../tests/settle';
import { fetchPosCatalog } from '../catalogue/catalogue';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { keepToken } from '../foundation/session/token';
import { setCameraPermission } from '../platform/Camera.web';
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

async function scanCode(code: string) {
  const camera = screen.getByLabelText('Code in front of the camera');
  await fireEvent.changeText(camera, code);
  await fireEvent(camera, 'submitEditing');
}

const pause = (ms: number) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));

test('scans one product after the other until the person is done', async () => {
  const error = jest.spyOn(haptics, 'warning');
  await open();
  const [first, second] = products;
  await scanCode(` ${first!.id} `);
  expect(await screen.findByText(`✅ Added: ${first!.name}`)).toBeVisible();
  await pause(260);
  await scanCode('no such code');
  expect(await screen.findByText('⚠️ Unknown Barcode: no such code')).toBeVisible();
  expect(error).toHaveBeenCalledTimes(1);
  await pause(260);
  await scanCode(String(second!.id));
  await scanCode('  ');
  expect(await screen.findByText('2 added')).toBeVisible();
  expect(onScannedProduct.mock.calls.map(([{ id }]) => id)).toEqual([first!.id, second!.id]);
  expect(onClose).not.toHaveBeenCalled();
  await fireEvent.press(screen.getByRole('button', { name: /Done · View Cart \(2 Added\)/ }));
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('asks about another pack when the same code reappears soon after its scan', async () => {
  await open();
  const { id, name } = products[0]!;
  await scanCode(String(id));
  await screen.findByText(`✅ Added: ${name}`);
  await pause(420);
  await scanCode(String(id));
  await screen.findByText(`${name} is counted once. Another pack?`);
  expect(onScannedProduct).toHaveBeenCalledTimes(1);
  await fireEvent.press(screen.getByRole('button', { name: 'Add one more' }));
  expect(await screen.findByText('2 added')).toBeVisible();
  expect(onScannedProduct).toHaveBeenCalledTimes(2);
});

test("scanning goes on if the phone's clock is set back", async () => {
  const [first, second] = products;
  await open();
  await scanCode(String(first!.id));
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() - 600_000);
  await pause(260);
  await scanCode(String(second!.id));
  expect(await screen.findByText('2 added')).toBeVisible();
  clock.mockRestore();
});

test('shows an unknown code while the back office is being asked about it', async () => {
  const answer = office.faults.hold('kq_scan_barcode');
  await open({ products: [] });
  const { barcode, name } = office.shop.products.find((product) => product.barcode)!;
  await scanCode(barcode);
  expect(await screen.findByText(`Looking up ${barcode}…`)).toBeVisible();
  answer();
  expect(await screen.findByText(`✅ Added: ${name}`)).toBeVisible();
  expect(screen.getByText('Point camera at product barcode')).toBeVisible();
});

test('single scanning closes after the first product and ignores a second one', async () => {
  await open({ singleScan: true });
  await scanCode(String(products[0]!.id));
  await waitFor(() => expect(onScannedProduct).toHaveBeenCalledTimes(1));
  await scanCode(String(products[1]!.id));
  await waitFor(() => expect(onClose).toHaveBeenCalledTimes(1));
  expect(onScannedProduct).toHaveBeenCalledTimes(1);
});

test('shows the verdict of a page that checks each scan itself, and does not count the product as added', async () => {
  onScannedProduct.mockReturnValue({ ok: false, text: 'Not in this order' });
  await open();
  await scanCode(String(products[0]!.id));
  expect(await screen.findByText('Not in this order')).toBeVisible();
  expect(screen.queryByText('1 added')).toBeNull();
  expect(screen.queryByText(/Recently Scanned/)).toBeNull();
});

test.each([
  ['the scanner was closed', { visible: false }],
  ['another bill came to the front', { destination: 'bill_2' }],
])('adds nothing if a code is resolved after %s', async (_, change) => {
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
  await scanCode(barcode);
  await act(() => alter(change));
  await settle(answer);
  expect(office.requests).toContain('kq_scan_barcode');
  expect(onScannedProduct).not.toHaveBeenCalled();
  if (!('visible' in change)) expect(screen.getByText(`⚠️ Scan Error: ${barcode}`)).toBeVisible();
});

test('asks for the camera only after the phone has reported that it is not allowed', async () => {
  setCameraPermission(null);
  await open();
  expect(screen.queryByText('Camera Permission Needed')).toBeNull();
  await act(() => setCameraPermission(false));
  expect(screen.queryByLabelText('Code in front of the camera')).toBeNull();
  await fireEvent.press(screen.getByRole('button', { name: 'Grant Camera Access' }));
  expect(await screen.findByLabelText('Code in front of the camera')).toBeVisible();
});
