/** The codes on the slips that the shop's printer has been sent. */
export const waitingSlips = (): string[] =>
  [...office.shop.printQueue.values()].map(({ data }) => (data!.doc as { code: string }).code);
