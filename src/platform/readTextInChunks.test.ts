import { readTextInChunks } from './readTextInChunks.web';

const TEXT = `{"name":"${'काजू कतली 🪔 '.repeat(3000)}"}`;
const served = (text: string): Promise<Response> => nodeFetch(`data:,${encodeURIComponent(text)}`);

/** Some browsers cannot read a body into a buffer of the caller. */
const plain = { text: async () => TEXT, body: new ReadableStream<Uint8Array<ArrayBuffer>>() };

test.each([
  ['whose letters are cut anywhere', () => served(TEXT), TEXT],
  ['that fills no buffer', async () => plain, TEXT],
  ['without a word', () => served(''), ''],
])('a response %s is read completely', async (_which, answer, text) => {
  expect((await readTextInChunks(await answer())).join('')).toBe(text);
});
