import type { RefundRequest } from './onlinePaymentsClient';
import { allowedRefundSteps, isRefundWaiting } from './refundRules';

test.each<[string, Partial<RefundRequest>, string[], boolean]>([
  ['paid through the gateway', {}, ['cashfree', 'refunded', 'rejected'], true],
  ['paid otherwise', { payment_id: '' }, ['refunded', 'rejected'], true],
  ['sent back by the bank', { status: 'failed' }, ['refunded', 'rejected'], false],
  ['on its way through the gateway', { status: 'processing', method: 'cashfree' }, ['sync'], true],
  ['on its way by hand', { status: 'processing' }, [], true],
  ['sent', { status: 'refunded' }, [], false],
  ['rejected', { status: 'rejected' }, [], false],
  ['asked for without an answer', { isUncertain: true }, ['look'], true],
])('a refund that is %s', (_name, change, steps, isCounted) => {
  const asked = { status: 'requested', payment_id: 'cf_1', method: '' } as RefundRequest;
  expect(allowedRefundSteps({ ...asked, ...change })).toEqual(steps);
  expect(isRefundWaiting({ ...asked, ...change })).toBe(isCounted);
});
