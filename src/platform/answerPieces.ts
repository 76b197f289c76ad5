/** An answer's whole text, which a phone decodes beside the script. */
export const answerText = (answer: Pick<Response, 'text'>): Promise<string> => answer.text();
