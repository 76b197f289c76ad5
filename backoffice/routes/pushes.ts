import type { Hono } from 'hono';
import { streamSSE } from 'hono/streaming';
import { makeWebsiteOrder } from '../orders.ts';
import { announceMaterial, announceOrder, ringDelayMs } from '../pushes.ts';
import type { Actions, Env } from '../server.ts';
import type { Shop } from '../shop.ts';

export const pushTokens: Actions = {
  kq_save_fcm_token: ({ shop, staff, fields }) => {
    shop.pushes.phones.set(fields.fcm_token ?? '', { staffId: staff.id, fields });
    // A browser that has just been opened starts to listen a little after this request.
    setTimeout(() => {
      for (const one of shop.factory.transfers) if (!one.isReceived) announceMaterial(shop, one, staff);
    }, 1000).unref();
  },
};

/** Serves pushes to browsers and the list of ringtones, and lets a customer order on the website. */
export function servePushes(app: Hono<Env>, shop: () => Shop): void {
  app.get('/api/v1/ringtones', (c) => c.json({ success: true, data: { assignments: shop().ringtones } }));

  app.get('/demo/pushes', (c) =>
    streamSSE(c, async (stream) => {
      const { streams } = shop().pushes;
      const token = c.req.query('token') ?? '';
      const send = (push: object): void => void stream.writeSSE({ data: JSON.stringify(push) });
      streams.set(token, send);
      await new Promise<void>((over) => stream.onAbort(over));
      if (streams.get(token) === send) streams.delete(token);
    }),
  );

  app.post('/demo/orders', (c) => {
    const order = makeWebsiteOrder(shop());
    shop().orders.unshift(order);
    announceOrder(shop(), order);
    const rings_in_minutes = Math.round(ringDelayMs(shop()) / 60_000);
    return c.json({ success: true, data: { order_id: order.id, rings_in_minutes } });
  });
}
