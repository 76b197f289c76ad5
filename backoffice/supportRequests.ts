import { serverTime } from './time.ts';

/** A request that a customer made in the website's chat. */
export type SupportRequestRow = {
  id: number;
  order_id: number;
  kind: 'cancel' | 'problem';
  why_label: string;
  reason: string;
  created_at: string;
  status: 'pending' | 'approved' | 'rejected' | 'resolved';
};

export const supportRequests = (now = Date.now()): SupportRequestRow[] => [
  {
    id: 61,
    order_id: 7194,
    kind: 'cancel',
    why_label: 'Ordered by mistake',
    reason: 'Galti se do baar order ho gaya, please cancel kar dijiye.',
    created_at: serverTime(now - 7 * 60_000),
    status: 'pending',
  },
  {
    id: 60,
    order_id: 7185,
    kind: 'problem',
    why_label: '',
    reason: 'One box of Besan Ladoo was open when it came.',
    created_at: serverTime(now - 52 * 60_000),
    status: 'pending',
  },
];
