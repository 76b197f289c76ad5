import { beginPart, pause } from './pauses';

/** A browser decodes in the page's own time: a long text in one go would stop it. */
export async function answerText(answer: Pick<Response, 'text'> & Partial<Response>): Promise<string> {
  const reader = answer.body?.getReader();
  if (!reader) return answer.text();
  const decoder = new TextDecoder();
  let text = '';
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    beginPart();
    text += decoder.decode(part.value, { stream: true });
    await pause();
  }
  return text + decoder.decode();
}
