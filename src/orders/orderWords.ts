/** Texts that differ between the orders board and an order's detail page. */
export type OrderWords = {
  bagPhoto: (orderId: number) => string;
  choosePhoto: string;
  withoutPhoto: (orderId: number) => string;
  /**
   * Alert titles for a refused step: `held` if it was refused because a colleague has the order, otherwise `refused`.
   */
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

/** Turns "out_for_delivery" into "Out For Delivery". */
export const statusTitle = (status: string): string =>
  status.replaceAll('_', ' ').replace(/(^| )\p{L}/gu, (letter) => letter.toUpperCase());
