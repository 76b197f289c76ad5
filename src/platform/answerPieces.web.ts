import { beginPart, pause } from './pauses';

/** Bytes taken in at once. */
const AT_ONCE = 32_768;

/** None where there is no body, or where the browser fills nobody's buffer, as Safari does not. */
function readerOf({ body }: Partial<Response>): ReadableStreamBYOBReader | undefined {
  try {
    return body?.getReader({ mode: 'byob' });
  } catch {
    return undefined;
  }
}

/** A browser takes an answer in and decodes it in the page's own time: a long one in one go would stop it. */
export async function answerPieces(answer: Pick<Response, 'text'> & Partial<Response>): Promise<string[]> {
  const reader = readerOf(answer);
  if (!reader) return [await answer.text()];
  const decoder = new TextDecoder();
  const pieces: string[] = [];
  let part = await reader.read(new Uint8Array(AT_ONCE));
  while (!part.done) {
    beginPart();
    pieces.push(decoder.decode(part.value, { stream: true }));
    await pause();
    part = await reader.read(new Uint8Array(part.value.buffer));
  }
  return [...pieces, decoder.decode()];
}
