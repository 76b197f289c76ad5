import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { waitingSlips } from '../../../tests/waitingSlips';
import { settle } from '../../../tests/settle';
import { closeInAppAlert } from '../../foundation/alerts/alertStore';
import { GlobalCustomAlertHost } from '../../foundation/alerts/GlobalCustomAlertHost';
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { SendMaterialSheet } from './SendMaterialSheet';

const button = (name: string | RegExp) => screen.getByRole('button', { name });
const close = jest.fn();
const sheet = (visible: boolean, planNo: string) => (
  <>
    <SendMaterialSheet visible={visible} planNo={planNo} onClose={close} />
    <GlobalCustomAlertHost />
  </>
);

beforeEach(async () => {
  await keepToken(office.tokenFor(2));
  netStatus.markOnline();
  closeInAppAlert();
  close.mockClear();
  // The only missing material is some mawa, which the shop has.
  for (const batch of office.shop.factory.batches) batch.status = 'running';
  const items = [{ quality_id: 9003, qty_kg: 6, kind: 'ingredient' }];
  Object.assign(office.shop.factory.batches[0]!, { items, plan_no: 'PLAN-90', status: 'queued' });
});

const sent = () => office.shop.factory.transfers[0]!;

test('missing material is sent with some extra, and its slip is printed', async () => {
  const { rerender } = await render(sheet(true, 'PLAN-90'));
  await screen.findByText('Send material to Factory Kitchen');
  expect(screen.getByText('For PLAN-90 · change qty if you want')).toBeVisible();
  expect(screen.getByText('Need 6 kg · Factory 2 kg · Shop 14 kg')).toBeVisible();
  await fireEvent.press(button('+10% advance'));
  await fireEvent.press(button('+1 day usual'));
  expect(screen.getByLabelText('Mawa (Khoya)')).toHaveProp('value', '6.4');

  office.faults.add({ on: '/factory/send', kind: 'refuse', error: 'The gate is closed.', times: 1 });
  await fireEvent.press(button('Send 1 items'));
  await screen.findByText('The gate is closed.');
  await act(closeInAppAlert);
  expect(close).not.toHaveBeenCalled();
  await fireEvent.press(button('Send 1 items'));
  await screen.findByText(/1 item sent\./);
  // The sheet is closed, so that the same material cannot be sent again.
  expect(close).toHaveBeenCalledTimes(1);
  await rerender(sheet(false, ''));
  expect(sent()).toMatchObject({ plan_no: 'PLAN-90', items: [{ quality_id: 9003, qty: 6.4 }] });
  await fireEvent.press(button('Print Slip'));
  await screen.findByText('Sent to Printer');
  expect(waitingSlips()).toEqual([`B-${office.shop.factory.batches[0]!.id}`]);
});

test('negative stock is shown in the same unit as the rest', async () => {
  office.shop.factory.stock.set(9003, { shop: 14, kitchen: -0.016, godown: 0 });
  office.shop.factory.batches[0]!.items[0]!.qty_kg = 0.04;
  await render(sheet(true, 'PLAN-90'));
  expect(await screen.findByText('Need 40 g · Factory -16 g · Shop 14 kg')).toBeVisible();
});

test('a sheet closed while sending does not close the next one, and prints its own transfer', async () => {
  const { rerender } = await render(sheet(true, ''));
  await screen.findByText('For all open batches');
  await screen.findByLabelText('Mawa (Khoya)');
  const answer = office.faults.hold('/factory/send', 1);
  await fireEvent.press(button('Send 1 items'));
  await rerender(sheet(false, ''));
  await rerender(sheet(true, 'PLAN-90'));
  await settle();
  answer();
  await fireEvent.press(await screen.findByRole('button', { name: 'Print Slip' }));
  await screen.findByText('Sent to Printer');
  expect(close).not.toHaveBeenCalled();
  expect(waitingSlips()).toEqual([`TR-${sent().id}`]);
});

test('a list that cannot be loaded is not shown as if nothing were missing', async () => {
  const enough = 'The factory already has what the batches need.';
  office.faults.add({ on: '/send-suggest', kind: 'refuse', error: 'Not now.', times: 1 });
  await render(sheet(true, 'PLAN-90'));
  await screen.findByText('Not now.');
  expect(screen.queryByText(enough)).toBeNull();
  office.shop.factory.batches[0]!.status = 'running';
  await settle(() => fireEvent.press(button('Retry')));
  await screen.findByText(enough);
  await waitFor(() => expect(button('Nothing to send')).toBeDisabled());
});
