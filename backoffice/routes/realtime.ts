import type { Hono } from 'hono';
import type { Env } from '../server.ts';
import type { Shop } from '../shop.ts';

/** The realtime database over REST, as far as the app writes to it: a POST adds a job to a print queue. */
export function realtime(app: Hono<Env>, shop: () => Shop): void {
  app.post('/:queue{print_queue_.+\\.json}', async (c) => {
    const job: unknown = await c.req.json();
    const name = c.req.param('queue').replace('.json', '');
    const { realtime: queues } = shop();
    queues.set(name, [...(queues.get(name) ?? []), job]);
    return c.json({});
  });
}
