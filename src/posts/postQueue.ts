import type { Row } from '../foundation/records/rows';
import { isDenial, isRefusal, RefusedError } from '../foundation/requests/failures';
import { jsonRequest, type JsonOptions } from '../foundation/requests/transport';
import { sendOnce } from '../foundation/requests/writeOnce';
import { textOf } from '../foundation/texts/text';
import { resolveMediaUrl } from '../foundation/links/mediaUrl';

/** A post that the back office puts up by itself when its time has come. */
export type QueuedPost = {
  id: string;
  status: string;
  product: string;
  /** The address of its picture; a reel's may be a video. */
  image: string;
  scheduledAt: string;
  /** Empty until it is live. */
  publishedAt: string;
  /** Why it was refused the last time. */
  problem: string;
};

export const queuedPostOf = (row: Row): QueuedPost => ({
  id: textOf(row.id),
  status: textOf(row.status),
  product: textOf(row.product_name),
  image: resolveMediaUrl(row.image_url),
  scheduledAt: textOf(row.scheduled_at),
  publishedAt: textOf(row.published_at),
  problem: textOf(row.error_message),
});

/** The answer comes when the post is live, or when an AI has written a month of them. */
const PUBLISH_PATIENCE_MS = 60_000;
const PLAN_PATIENCE_MS = 180_000;

type Options = {
  /** What people are told who lack the right, in place of the back office's words. */
  denied?: string;
  /** What comes of its requests is not held against the connection. */
  quiet?: boolean;
};

/** A post's place below its queue. */
export const pathOf = (id: string): string => `/${encodeURIComponent(id)}`;

/** The requests that the back office's post queues have in common. */
export function postQueue(root: string, { denied, quiet }: Options) {
  async function ask(path: string, options: JsonOptions = {}): Promise<Row> {
    try {
      return (await jsonRequest(root + path, { ...options, quiet, deniesWith401: true })) as Row;
    } catch (error) {
      if (denied && isDenial(error)) throw new RefusedError(denied, error.status);
      const why = isRefusal(error) && !error.reply.error && textOf(error.reply.message);
      throw why ? new RefusedError(why) : error;
    }
  }

  /** Whoever presses again after a silence puts nothing up twice. */
  const sendOut = (path: string, body: object, timeoutMs: number): Promise<Row> =>
    sendOnce(root + path, body, (client_ref) =>
      ask(path, { method: 'POST', body: { ...body, client_ref }, timeoutMs }),
    );

  return {
    ask,
    plan: (path: string, plan: object) => sendOut(path, plan, PLAN_PATIENCE_MS),
    publish: (id: string) => sendOut(`${pathOf(id)}/publish-now`, {}, PUBLISH_PATIENCE_MS),
    remove: (id: string) => ask(pathOf(id), { method: 'DELETE' }),
  };
}
