import { beginWorkSlice, pauseIfDue } from './workSlices';

/** Bytes per read. */
const CHUNK_BYTES = 32_768;

/** Undefined without a body, and in browsers such as Safari that cannot read into a buffer of the caller. */
function bufferReader({ body }: Partial<Response>): ReadableStreamBYOBReader | undefined {
  try {
    return body?.getReader({ mode: 'byob' });
  } catch {
    return undefined;
  }
}

/**
 * Reads the text of a response in pieces with pauses between them, because decoding a long one at once would
 * freeze the page.
 */
export async function readTextInChunks(
  answer: Pick<Response, 'text'> & Partial<Response>,
): Promise<string[]> {
  const reader = bufferReader(answer);
  if (!reader) return [await answer.text()];
  const decoder = new TextDecoder();
  const pieces: string[] = [];
  let part = await reader.read(new Uint8Array(CHUNK_BYTES));
  while (!part.done) {
    beginWorkSlice();
    pieces.push(decoder.decode(part.value, { stream: true }));
    await pauseIfDue();
    part = await reader.read(new Uint8Array(part.value.buffer));
  }
  return [...pieces, decoder.decode()];
}
