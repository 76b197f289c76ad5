import type { Hono } from 'hono';
import type { Env } from '../server.ts';
import type { Shop } from '../shop.ts';

/** The realtime database over REST: a POST adds an entry below a node, a GET reads the node whole. */
export function realtime(app: Hono<Env>, shop: () => Shop): void {
  const node = (name: string): Map<string, unknown> => {
    const nodes = shop().realtime;
    const entries = nodes.get(name) ?? new Map<string, unknown>();
    nodes.set(name, entries);
    return entries;
  };
  app.post('/:node{print_queue_.+\\.json}', async (c) => {
    const entries = node(c.req.param('node').replace('.json', ''));
    const name = `-demo${String(entries.size + 1).padStart(6, '0')}`;
    entries.set(name, await c.req.json());
    return c.json({ name });
  });
  app.get('/:node{print_queue_.+\\.json}', (c) => {
    const entries = node(c.req.param('node').replace('.json', ''));
    return c.json(entries.size ? Object.fromEntries(entries) : null);
  });
}
