import { parseFactoryBatch } from '../../foundation/records/factoryBatch';
import { findSlipBatches } from './slipBatches';

const batches = [
  { batch_no: 'MFG-1', plan_no: 'PLN-7', status: 'completed' },
  { batch_no: 'MFG-2', plan_no: 'PLN-7', status: 'queued' },
  { batch_no: 'MFG-3', plan_no: 'PLN-7', status: 'running' },
  { batch_no: 'B-4', plan_no: 'MFG-2', status: 'accepted' },
  { batch_no: 'B-5', plan_no: null, status: 'cancelled' },
].map((row, nth) => parseFactoryBatch({ id: nth + 1, ...row }));

test.each([
  ['MFG-2', [2]],
  ['PLN-7', [2, 3]],
  ['MFG-1', 'ban chuke hain'],
  ['PLN-6', 'ban chuke hain'],
  ['B-5', 'ban chuke hain'],
  ['8901234567890', 'slip ka barcode nahi'],
])('the slip %s', (code, expected) => {
  const slip = findSlipBatches(code, batches);
  if ('found' in slip) expect(slip.found.map(({ id }) => id)).toEqual(expected);
  else expect(slip.problem).toContain(expected);
});
