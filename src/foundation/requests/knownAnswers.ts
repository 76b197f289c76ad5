import { keepLatest } from '../data/keepLatest';
import { hearTime } from './shopTime';
import type { RequestOptions } from './transport';

type Known = { mark: string; answer: unknown };

/** As many questions as a few open pages ask again and again. */
const MOST = 24;

/** The last answers that came with a mark (ETag), by what was asked and by whom; the latest last. */
const known = new Map<string, Known>();

/**
 * A question with the mark of the answer that is here already. A back office that has nothing new says only that,
 * and the answer that was here is given again: the very same object, so nobody changes it.
 */
export function unlessKnown<T>(
  url: string,
  init: RequestOptions,
  read: (response: Response) => Promise<T>,
): { init: RequestOptions; read: (response: Response) => Promise<T> } {
  const headers = init.headers as Record<string, string>;
  const question = JSON.stringify([url, headers.Authorization, init.body]);
  const before = known.get(question);
  return {
    init: before ? { ...init, headers: { ...headers, 'If-None-Match': before.mark } } : init,
    async read(response) {
      const isSame = response.status === 304 && before;
      if (isSame) hearTime(response.headers.get('date'));
      // What could not be read is asked for anew: some answer a mark with a refusal (412), each time.
      known.delete(question);
      const answer = isSame ? (before.answer as T) : await read(response);
      const mark = isSame ? before.mark : response.headers.get('etag');
      if (mark) keepLatest(known, question, { mark, answer }, MOST);
      return answer;
    },
  };
}
