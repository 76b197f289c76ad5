import type { RefundRequest } from './onlinePaymentsClient';
import { isRefundWaiting, stepsOf } from './refundRules';

test.each<[string, Partial<RefundRequest>, string[]]>([
  ['paid through the gateway', {}, ['cashfree', 'refunded', 'rejected']],
  ['paid otherwise', { payment_id: '' }, ['refunded', 'rejected']],
  ['sent back by the bank', { status: 'failed' }, ['refunded', 'rejected']],
  ['on its way through the gateway', { status: 'processing', method: 'cashfree' }, ['sync']],
  ['on its way by hand', { status: 'processing' }, []],
  ['sent', { status: 'refunded' }, []],
  ['rejected', { status: 'rejected' }, []],
  ['asked for without an answer', { isUncertain: true }, ['look']],
])('a refund that is %s', (_name, change, steps) => {
  const asked = { status: 'requested', payment_id: 'cf_1', method: '' } as RefundRequest;
  expect(stepsOf({ ...asked, ...change })).toEqual(steps);
  // Whoever can still do something about it waits for somebody.
  if (steps.length) expect(isRefundWaiting({ ...asked, ...change })).toBe(true);
});
