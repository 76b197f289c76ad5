/** The codes of the slips that wait in the shop's print queue. */
export const waitingSlips = (): string[] =>
  [...office.shop.printQueue.values()].map(({ data }) => (data!.doc as { code: string }).code);
