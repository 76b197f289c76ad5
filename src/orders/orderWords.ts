/** What the orders board and an order's own sheet say in the same places, each in its own words. */
export type OrderWords = {
  bagPhoto: (orderId: number) => string;
  choosePhoto: string;
  withoutPhoto: (orderId: number) => string;
  /** Above the reason why a step was refused, and why it is a colleague's. */
  refused: string;
  held: string;
  anyContact: string;
};

export const BOARD_WORDS: OrderWords = {
  bagPhoto: (id) => `Snap a photo of the packed bag for Order #${id} before dispatching?`,
  choosePhoto: '🖼️ Gallery',
  withoutPhoto: (id) => `Mark Order #${id} Ready without packing proof photo?`,
  refused: 'Error',
  held: 'Order already claimed',
  anyContact: 'Choose Any Contact / Group',
};

export const SHEET_WORDS: OrderWords = {
  bagPhoto: () => 'Take a photo of the packed bag for delivery proof and customer verification.',
  choosePhoto: '🖼️ Choose Photo',
  withoutPhoto: () => 'Mark order as Ready without taking a packing proof photo?',
  refused: 'Status Error',
  held: 'Status Error',
  anyContact: 'Choose Contact / Group',
};

/** "out_for_delivery" as "Out For Delivery". */
export const statusTitle = (status: string): string =>
  status.replaceAll('_', ' ').replace(/(^| )\p{L}/gu, (letter) => letter.toUpperCase());
