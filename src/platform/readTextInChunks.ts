/** Reads the text of a response. On a phone it is one piece, decoded natively. */
export const readTextInChunks = async (answer: Pick<Response, 'text'>): Promise<string[]> => [
  await answer.text(),
];
