/** An answer's text, which a phone decodes in one go beside the script. */
export const answerPieces = async (answer: Pick<Response, 'text'>): Promise<string[]> => [
  await answer.text(),
];
