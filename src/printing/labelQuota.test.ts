import { waitFor } from '@testing-library/react-native';
import { restart } from '../../tests/restart';
import { outbox } from '../foundation/offline/outbox';
import { netStatus } from '../foundation/requests/netStatus';
import { loginWithPin } from '../foundation/session/session';
import { keepToken } from '../foundation/session/token';
import type * as Outbox from '../foundation/offline/outbox';
import { cancelLabelPrint, fetchLabelQuota, reserveLabelPrint, useLabelQuota } from './labelQuota';

const PACKER = 4;
const SALESMAN = 3;

const print = (copies: number) =>
  reserveLabelPrint({
    productId: 101,
    productName: 'Kaju Katli',
    qualityName: 'Premium',
    packLabel: '500g',
    copies,
    labelType: 'Pack Sticker (50×25 mm)',
    mfgDate: '2026-12-25',
    isTestPrint: false,
  });

/** What the back office has counted, and what the phone shows. */
const counted = () =>
  office.shop.labelPrints
    .filter(({ isTakenBack }) => !isTakenBack)
    .map(({ fields }) => Number(fields.copies));
const shown = () => useLabelQuota.getState().quota?.used;

beforeEach(async () => {
  await keepToken(office.tokenFor(PACKER));
  office.shop.labelLimit = 50;
  await fetchLabelQuota();
});
afterEach(() => jest.useRealTimers());

const goOffline = () => {
  office.faults.add({ kind: 'drop' });
  netStatus.markOffline();
};
const comeBack = async () => {
  office.faults.clear();
  netStatus.markOnline();
  await outbox.flush();
};

test('the back office counts, refuses what is too much, and gives back what never came out', async () => {
  const reservation = await print(48);
  expect(shown()).toBe(48);
  await expect(print(3)).rejects.toMatchObject({
    name: 'LabelPrintRefused',
    message: '2 of your 50 labels are left today.',
  });
  await cancelLabelPrint(reservation);
  expect([counted(), shown()]).toEqual([[], 0]);
  await keepToken(office.tokenFor(SALESMAN));
  await expect(print(1)).rejects.toThrow('Your role does not have Label Printing permission.');
});

test('without a connection the phone counts, and tells it later', async () => {
  await print(48);
  goOffline();
  await expect(print(3)).rejects.toThrow('Offline: only 2 labels left today — print 2 or fewer');
  await cancelLabelPrint(await print(2));
  await print(1);
  await expect(print(2)).rejects.toThrow('Offline: only 1 label left today');
  await print(1);
  await expect(print(1)).rejects.toThrow('Offline: no labels left today.');
  expect(shown()).toBe(50);
  await comeBack();
  expect([counted(), shown()]).toEqual([[48, 1, 1], 50]);
});

test('what was printed without a connection counts before anything is printed with one', async () => {
  goOffline();
  await print(40);
  office.faults.clear();
  netStatus.markOnline();
  await expect(print(20)).rejects.toThrow('10 of your 50 labels are left today.');
  expect(counted()).toEqual([40]);
});

test.each(['kq_log_label_print', 'nothing'])(
  'a print whose log was on its way when it was taken back counts for nothing (lost: %s)',
  async (lost) => {
    office.faults.add({ on: lost, kind: 'lose', times: 1 });
    if (lost === 'nothing') goOffline();
    const reservation = await print(5);
    expect(shown()).toBe(5);
    // The phone's queue may be sent while the printer is still at work.
    if (lost === 'nothing') await comeBack();
    await cancelLabelPrint(reservation);
    await comeBack();
    await waitFor(() => expect([counted(), shown()]).toEqual([[], 0]));
  },
);

test.each(['kq_log_label_print', 'kq_cancel_label_print'])(
  'labels that did not come out count for nothing when the app is ended before %s is answered',
  async (silent) => {
    const isLogged = silent !== 'kq_log_label_print';
    if (!isLogged) office.faults.add({ on: silent, kind: 'lose', times: 1 });
    const reservation = await print(5);
    const answer = isLogged ? office.faults.hold(silent, 1) : () => {};
    void cancelLabelPrint(reservation);
    if (isLogged) await waitFor(() => expect(office.faults.held).toBe(1));
    else await new Promise((resolve) => setTimeout(resolve, 50));
    expect(counted()).toEqual([5]);
    const next = restart(() => {
      require('./labelQuota');
      return require('../foundation/offline/outbox') as typeof Outbox;
    });
    await next.outbox.flush();
    await waitFor(() => expect(counted()).toEqual([]));
    answer();
  },
);

const signIn = async (staffId: number) => {
  const { mobile, pin } = office.shop.staff.find(({ id }) => id === staffId)!;
  await loginWithPin(mobile, pin);
};

test('what one person has printed without a connection is not the next one’s', async () => {
  await signIn(PACKER);
  goOffline();
  await print(45);
  office.faults.clear();
  await signIn(1);
  await comeBack();
  await fetchLabelQuota();
  expect([counted(), shown()]).toEqual([[], 0]);
  await signIn(PACKER);
  await comeBack();
  await fetchLabelQuota();
  expect([counted(), shown()]).toEqual([[45], 45]);
});

test('somebody else does not go on with the count of the person before', async () => {
  await signIn(PACKER);
  await print(50);
  const answer = office.faults.hold('kq_label_quota', 1);
  const asking = fetchLabelQuota();
  await waitFor(() => expect(office.faults.held).toBe(1));
  await signIn(1);
  answer();
  await asking;
  goOffline();
  await print(20);
  expect(shown()).toBeUndefined();
});

test('a new day begins with the whole quota', async () => {
  await print(48);
  jest.useFakeTimers({
    now: Date.now() + 24 * 3_600_000,
    doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'],
  });
  goOffline();
  await print(49);
  expect(shown()).toBe(49);
});
