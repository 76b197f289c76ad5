import { createHash } from 'node:crypto';
import type { Context, Hono } from 'hono';
import { streamSSE } from 'hono/streaming';
import type { FleetEvent } from '../fleet.ts';
import type { Env } from '../server.ts';
import type { PrintJob, Shop } from '../shop.ts';
import { addPrintJob } from '../slips.ts';

/** The last part of the print queue's name. Anybody who knows it can read and write the queue. */
export const PRINT_QUEUE_SECRET = 'demo';

/** Gives read access to the riders' positions. */
export const FLEET_CREDENTIAL = 'demo-fleet';

const SIGN_OF_LIFE_MS = 30_000;

const etagOf = (value: unknown): string =>
  value === null ? 'null_etag' : createHash('sha256').update(JSON.stringify(value)).digest('base64url');

/**
 * The realtime database's REST API, as far as the print queue and the riders need it.
 * Missing values are null.
 */
export function serveRealtimeDatabase(app: Hono<Env>, shop: () => Shop): void {
  const queue = `/print_queue_${PRINT_QUEUE_SECRET}`;
  const jobs = () => shop().printQueue;
  const keyOf = (c: Context): string => c.req.param('key')!.replace(/\.json$/, '');

  app.get(`${queue}.json`, (c) => c.json(jobs().size ? Object.fromEntries(jobs()) : null));
  app.post(`${queue}.json`, async (c) => {
    return c.json({ name: addPrintJob(shop(), await c.req.json()) });
  });

  app.get(`${queue}/:key/claim.json`, (c) => {
    const claim = jobs().get(keyOf(c))?.claim ?? null;
    if (c.req.header('X-Firebase-ETag')) c.header('ETag', etagOf(claim));
    return c.json(claim);
  });
  app.put(`${queue}/:key/claim.json`, async (c) => {
    const job = jobs().get(keyOf(c));
    const known = c.req.header('if-match');
    const claim: unknown = await c.req.json();
    if (known && known !== etagOf(job?.claim ?? null)) return c.json({ error: 'ETag does not match' }, 412);
    // A claim on a job that is already gone is stored without the job.
    jobs().set(keyOf(c), { ...job, claim });
    return c.json(claim as object);
  });

  app.get(`${queue}/:key`, (c) => c.json(jobs().get(keyOf(c)) ?? null));
  app.patch(`${queue}/:key`, async (c) => {
    const entries = Object.entries({ ...jobs().get(keyOf(c)), ...(await c.req.json<PrintJob>()) });
    const left = entries.filter(([, value]) => value !== null);
    if (left.length) jobs().set(keyOf(c), Object.fromEntries(left));
    else jobs().delete(keyOf(c));
    return c.json({});
  });
  app.delete(`${queue}/:key`, (c) => {
    jobs().delete(keyOf(c));
    return c.json(null);
  });

  app.get('/delivery_boys.json', (c) => {
    if (c.req.query('auth') !== FLEET_CREDENTIAL) return c.json({ error: 'Permission denied' }, 401);
    const { node, listeners } = shop().fleet;
    if (c.req.header('Accept') !== 'text/event-stream') return c.json(node);
    return streamSSE(c, async (stream) => {
      const tell = (event: FleetEvent): void => void stream.writeSSE(event);
      tell({ event: 'put', data: JSON.stringify({ path: '/', data: node }) });
      const alive = setInterval(() => tell({ event: 'keep-alive', data: 'null' }), SIGN_OF_LIFE_MS).unref();
      await new Promise<void>((over) => {
        stream.onAbort(over);
        listeners.set(tell, over);
      });
      clearInterval(alive);
      listeners.delete(tell);
    });
  });
}
