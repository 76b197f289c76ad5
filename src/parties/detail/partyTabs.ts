import type { FeatherName } from '../../foundation/kit/Icon';
import type { PartyDetail, PartyType } from '../partyRecords';

export type PartyTabKey =
  'txn' | 'ledger' | 'items' | 'activity' | 'loyalty' | 'reminders' | 'messages' | 'details';

type Tab = { key: PartyTabKey; text: string; icon: FeatherName; count: (detail: PartyDetail) => number };

const LEDGER: Tab = {
  key: 'ledger',
  text: 'Ledger',
  icon: 'book-open',
  count: ({ ledger }) => ledger.length,
};
const DETAILS: Tab = { key: 'details', text: 'Details', icon: 'info', count: () => 0 };
const countBills = ({ transactions }: PartyDetail): number => transactions.length;

export const PARTY_TABS: Record<PartyType, Tab[]> = {
  customer: [
    { key: 'txn', text: 'Transactions', icon: 'file-text', count: countBills },
    LEDGER,
    { key: 'activity', text: 'Activity', icon: 'activity', count: ({ activity }) => activity.length },
    { key: 'loyalty', text: 'Loyalty', icon: 'award', count: ({ loyalty }) => loyalty.length },
    { key: 'reminders', text: 'Reminders', icon: 'bell', count: ({ reminders }) => reminders.length },
    { key: 'messages', text: 'Messages', icon: 'message-square', count: ({ messages }) => messages.length },
    DETAILS,
  ],
  supplier: [
    { key: 'txn', text: 'Purchases', icon: 'file-text', count: countBills },
    LEDGER,
    { key: 'items', text: 'Items', icon: 'package', count: ({ items }) => items?.length ?? 0 },
    DETAILS,
  ],
};
