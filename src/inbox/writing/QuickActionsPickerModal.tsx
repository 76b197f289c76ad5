import { type ReadyMessage, ReadyMessagesPage } from './ReadyMessagesPage';

type Props = {
  visible: boolean;
  /** Sends the ready-made message with this key. */
  onAction: (key: string) => void;
  onClose: () => void;
};

const ACTIONS: ReadyMessage[] = [
  {
    key: 'shop_details',
    icon: 'info',
    title: 'Shop Details & Timing',
    text: 'Send store address, opening hours, contact details',
  },
  {
    key: 'shop_location',
    icon: 'map-pin',
    title: 'Shop Location Map Pin',
    text: 'Send Google Maps live store location to customer',
  },
  {
    key: 'order_details',
    icon: 'package',
    title: 'Recent Order Status',
    text: 'Send latest order confirmation & dispatch status',
  },
  {
    key: 'ledger',
    icon: 'file-text',
    title: 'Account Statement / Ledger',
    text: 'Send statement summary and balance report',
  },
  {
    key: 'bill',
    icon: 'printer',
    title: 'Latest Bill Receipt',
    text: 'Send receipt summary of the last completed bill',
  },
];

/** Ready-made messages with shop details, order status, account statement and bill. */
export const QuickActionsPickerModal = ({ visible, onAction, onClose }: Props) => (
  <ReadyMessagesPage
    visible={visible}
    title="Shop Info & Actions"
    messages={ACTIONS}
    endIcon="chevron-right"
    onSend={onAction}
    onClose={onClose}
  />
);
