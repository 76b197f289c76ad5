/** What a checkout can make of a bill. */
export type DocumentType = 'cash' | 'gst' | 'saleorder' | 'delivery' | 'pickup';

export const DOCUMENT_TYPES: { value: DocumentType; label: string; hint: string }[] = [
  { value: 'cash', label: 'Cash Bill', hint: 'Retail receipt, CASH/ series' },
  { value: 'gst', label: 'GST Bill', hint: 'Tax invoice, GST/ series' },
  { value: 'saleorder', label: 'Sale Order', hint: 'Booked now, billed later' },
  { value: 'delivery', label: 'Delivery', hint: 'Address + delivery charge' },
  { value: 'pickup', label: 'Pickup by Shop', hint: 'Customer collects' },
];

/** Orders are sent with `saveOrder` and can be paid later. The other types are bills. */
export const isOrderType = (type: DocumentType): boolean => type !== 'cash' && type !== 'gst';

export const needsAddress = (type: DocumentType): boolean => type === 'delivery' || type === 'saleorder';
