/*
 * Joins the pieces of each answer and compares them with the whole text.
 */
import { answerPieces } from './answerPieces.web';

/**
 * Each repeat takes 31 bytes in UTF-8, about 93,000 in all, so letters of several bytes can
 * straddle two reads.
 */
const TEXT = `{"name":"${'काजू कतली 🪔 '.repeat(3000)}"}`;
const served = (text: string): Promise<Response> => nodeFetch(`data:,${encodeURIComponent(text)}`);

/** Not every browser's bodies fill the buffer of whoever reads them. */
const plain = { text: async () => TEXT, body: new ReadableStream<Uint8Array<ArrayBuffer>>() };

test.each([
  ['whose letters are cut anywhere', () => served(TEXT), TEXT],
  ['that fills no buffer', async () => plain, TEXT],
  ['without a word', () => served(''), ''],
])('an answer %s is read whole', async (_which, answer, text) => {
  expect((await answerPieces(await answer())).join('')).toBe(text);
});
