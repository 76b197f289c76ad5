import { beginPart, pause } from './pauses';

/** Bytes decoded in one go. */
const AT_ONCE = 65_536;

/** A browser decodes in the page's own time: a long text in one go would stop it. */
export async function answerText(answer: Pick<Response, 'text'> & Partial<Response>): Promise<string> {
  const reader = answer.body?.getReader();
  if (!reader) return answer.text();
  const decoder = new TextDecoder();
  let text = '';
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    beginPart();
    for (let at = 0; at < part.value.length; at += AT_ONCE) {
      text += decoder.decode(part.value.subarray(at, at + AT_ONCE), { stream: true });
      await pause();
    }
  }
  return text + decoder.decode();
}
