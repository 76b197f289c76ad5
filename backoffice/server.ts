import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type HttpBindings, serve } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { type Context, Hono } from 'hono';
import { compress } from 'hono/compress';
import { cors } from 'hono/cors';
import { goodsOnSale } from './catalogue.ts';
import { type Fault, Faults } from './faults.ts';
import { Flat } from './flat.ts';
import { printPackKey, printPacks } from './printPacks.ts';
import { RECEIPT_PRINTER, receiptPrinterDoor } from './receiptPrinter.ts';
import { openPage } from './packs/page.ts';
import { Refusal } from './refusal.ts';
import { momentOf } from './time.ts';
import { staffOf, tokenFor } from './tokens.ts';
import { aiSecurityPaths } from './routes/aiSecurity.ts';
import { adPreviews, ads } from './routes/ads.ts';
import { adsPilot } from './routes/adsPilot.ts';
import { bills } from './routes/bills.ts';
import { bookings } from './routes/bookings.ts';
import { catalogue, productPictures } from './routes/catalogue.ts';
import { customers } from './routes/customers.ts';
import { dashboard } from './routes/dashboard.ts';
import { factory, factoryPaths } from './routes/factory.ts';
import { factoryStockPaths } from './routes/factoryStock.ts';
import { godownPaths, lotActions } from './routes/godowns.ts';
import { giftPaths, publicGiftPages } from './routes/gifts.ts';
import { inbox, inboxLines } from './routes/inbox.ts';
import { labels } from './routes/labels.ts';
import { mapPictures } from './routes/mapPictures.ts';
import { mediaPaths, uploadedMedia } from './routes/media.ts';
import { mixes } from './routes/mixes.ts';
import { moneyPaths } from './routes/money.ts';
import { onlinePaymentPaths } from './routes/onlinePayments.ts';
import { orderAlerts } from './routes/orderAlerts.ts';
import { bagPhotos, orderPaths, orders } from './routes/orders.ts';
import { packing } from './routes/packing.ts';
import { parcels } from './routes/parcels.ts';
import { partyActions, partyPaths } from './routes/parties.ts';
import { placePaths, places } from './routes/places.ts';
import { postQueuePaths } from './routes/postQueues.ts';
import { productPaths } from './routes/products.ts';
import { purchasePaths } from './routes/purchases.ts';
import { pushService, pushTokens } from './routes/pushes.ts';
import { qrPictures } from './routes/qrPictures.ts';
import { FLEET_CREDENTIAL, PRINT_QUEUE_SECRET, realtime } from './routes/realtime.ts';
import { receiptPaths } from './routes/receipts.ts';
import { reportPaths } from './routes/reports.ts';
import { returnPaths } from './routes/returns.ts';
import { reviews } from './routes/reviews.ts';
import { signIn } from './routes/signIn.ts';
import { staff } from './routes/staff.ts';
import { reelVideos, storefrontPaths } from './routes/storefront.ts';
import { subscriptionPaths } from './routes/subscriptions.ts';
import { supportRequestPaths } from './routes/supportRequests.ts';
import { versions } from './routes/versions.ts';
import { wages } from './routes/wages.ts';
import { openShop, type Shop, type Staff } from './shop.ts';

export type Fields = Record<string, string>;

/** One request of a signed-in person. `at` is the moment that it is about: it may have waited on a phone. */
export type Call = { shop: Shop; staff: Staff; fields: Fields; at: number };

/** A form action answers its payload and throws a Refusal when the answer is no. */
export type Actions = Record<string, (call: Call) => unknown>;

/** What a JSON path answers, by its method and path ("POST /orders/:id/status"). The path's parameters stand among the fields. */
export type Paths = Record<string, (call: Call & { body: Record<string, unknown> }) => unknown>;

const ACTIONS: Actions = {
  ...staff,
  ...pushTokens,
  ...catalogue,
  ...bills,
  ...customers,
  ...mixes,
  ...orders,
  ...places,
  ...labels,
  ...parcels,
  ...bookings,
  ...packing,
  ...orderAlerts,
  ...factory,
  ...partyActions,
  ...lotActions,
  ...wages,
  ...inbox,
  ...reviews,
};
const PATHS: Paths = {
  ...dashboard,
  ...ads,
  ...adsPilot,
  ...placePaths,
  ...supportRequestPaths,
  ...orderPaths,
  ...subscriptionPaths,
  ...onlinePaymentPaths,
  ...factoryPaths,
  ...factoryStockPaths,
  ...productPaths,
  ...mediaPaths,
  ...partyPaths,
  ...returnPaths,
  ...receiptPaths,
  ...moneyPaths,
  ...purchasePaths,
  ...godownPaths,
  ...storefrontPaths,
  ...reportPaths,
  ...postQueuePaths,
  ...giftPaths,
  ...aiSecurityPaths,
};

const SALES = '/api/v1/sales';

export type Env = { Bindings: Partial<HttpBindings> };

const fieldsOf = async (c: Context): Promise<Fields> => ({
  ...c.req.query(),
  ...((await c.req.parseBody().catch(() => ({}))) as Fields),
});

/** With its length, so that small answers are not compressed. */
function send(c: Context, content: object, status = 200): Response {
  const text = JSON.stringify(content);
  const mark = `"${createHash('sha1').update(text).digest('base64url')}"`;
  // Compressed on its way, an answer has its mark with a W/ in front. Whoever still has it is sent no other.
  if (status === 200 && c.req.header('If-None-Match')?.replace('W/', '') === mark)
    return c.body(null, 304, { ETag: mark });
  return c.body(text, status as 200, {
    'Content-Type': 'application/json',
    'Content-Length': String(Buffer.byteLength(text)),
    ETag: mark,
  });
}

/** Answers as the real back office does: an envelope, with the reason when it says no. */
async function answer(c: Context, act: () => unknown): Promise<Response> {
  try {
    const payload = await act();
    return send(c, {
      success: true,
      ...(payload instanceof Flat ? payload.fields : { data: payload ?? null }),
    });
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return send(c, { success: false, error: error.message, ...error.details }, error.status);
  }
}

/** Cuts the connection without a word, as a phone in a lift would see it. */
function hangUp(c: Context<Env>): Response {
  const socket = c.env?.incoming?.socket;
  if (!socket) throw new TypeError('Network request failed');
  socket.destroy();
  return new Response(null, { status: 503 });
}

/** Ends when the phone waits no longer. */
const leftBySender = (c: Context<Env>): Promise<unknown> =>
  new Promise((resolve) => c.env?.outgoing?.once('close', resolve));

/** Cuts the connection once the answer has begun. */
function breakOff(c: Context<Env>): void {
  c.env?.outgoing?.once('finish', () => c.env.incoming?.socket.destroy());
  c.res = undefined;
  c.res = new Response('{"success":', { headers: { 'Content-Length': '99' } });
}

export class BackOffice {
  shop: Shop = openShop();
  readonly faults = new Faults();
  /** The action or path of every request, in order of arrival. */
  requests: string[] = [];
  /** First answers by reference: a repeated write is answered, not booked again. */
  private answered = new Map<string, unknown>();
  readonly app = new Hono<Env>();
  url = '';
  /** Whether its answers say what time it is. Not to a browser whose clock is put forward in a test. */
  tellsTime = true;
  close = async (): Promise<void> => {};

  constructor(site?: string) {
    const { app } = this;
    app.use('*', cors({ exposeHeaders: ['Date', 'ETag'], maxAge: 600 }));
    app.use('/api/*', compress());
    app.use('*', (c, next) => {
      if (c.env?.outgoing) c.env.outgoing.sendDate = this.tellsTime;
      return next();
    });
    app.post('/demo/faults', async (c) => {
      this.faults.add(await c.req.json<Fault>());
      return c.json({ success: true });
    });
    app.delete('/demo/faults', (c) => {
      this.faults.clear();
      return c.json({ success: true });
    });
    app.use('*', async (c, next) => {
      const action = c.req.path.startsWith(SALES) ? (await fieldsOf(c)).action : undefined;
      const name = action ?? c.req.path;
      this.requests.push(name);
      return (await this.spoil(c, name, next)) ?? undefined;
    });

    app.all(SALES, async (c) => {
      const fields = await fieldsOf(c);
      if (fields.action === 'kq_ping') return c.json({ success: true });
      return answer(c, () => {
        const act = ACTIONS[fields.action ?? ''];
        const person = this.personOf(c);
        if (!act) throw new Refusal(`Unknown action ${fields.action}`, 404);
        const call = { shop: this.shop, staff: person, fields, at: momentOf(fields.happened_at) };
        return this.once(fields.client_ref, () => act(call));
      });
    });
    for (const [endpoint, act] of Object.entries(signIn)) {
      app.post(SALES + endpoint, async (c) => {
        const fields = await fieldsOf(c);
        return answer(c, () => act(this.shop, fields, () => this.personOf(c)));
      });
    }
    for (const [route, act] of Object.entries(PATHS)) {
      const [method = '', path] = route.split(' ');
      app.on(method, `/api/v1${path}`, async (c) => {
        const isForm = c.req.header('Content-Type')?.startsWith('multipart/');
        const body: Record<string, unknown> = await (isForm ? c.req.parseBody() : c.req.json()).catch(
          () => ({}),
        );
        const fields = { ...c.req.query(), ...c.req.param() };
        return answer(c, () => {
          const at = momentOf(body.happened_at);
          const call = { shop: this.shop, staff: this.personOf(c), fields, body, at };
          return this.once(body.client_ref as string | undefined, () => act(call));
        });
      });
    }
    versions(app, () => this.shop);
    realtime(app, () => this.shop);
    printPacks(app, () => this.shop);
    receiptPrinterDoor(app, () => this.shop);
    pushService(app, () => this.shop);
    qrPictures(app);
    mapPictures(app);
    productPictures(app, () => this.shop);
    uploadedMedia(app, () => this.shop);
    reelVideos(app);
    publicGiftPages(app, () => this.shop);
    adPreviews(app, () => this.shop);
    bagPhotos(app, () => this.shop);
    inboxLines(app, () => this.shop);
    if (!site) return;
    // The built page is told what a build would be.
    const page = readFileSync(join(site, 'index.html'), 'utf8');
    const settings = `<meta name="settings" content='${JSON.stringify(this.settings)}'>`;
    app.get('/', (c) => c.html(page.replace('</head>', `${settings}$&`)));
    app.get('*', serveStatic({ root: site }));
  }

  /** The build settings of an app that works with this back office. */
  get settings(): Record<string, string> {
    return {
      EXPO_PUBLIC_BACK_OFFICE_URL: this.url,
      EXPO_PUBLIC_PRINT_PACK_KEY: printPackKey(),
      EXPO_PUBLIC_PRINT_QUEUE_SECRET: PRINT_QUEUE_SECRET,
      EXPO_PUBLIC_RECEIPT_PRINTER: RECEIPT_PRINTER,
      EXPO_PUBLIC_FLEET_CREDENTIAL: FLEET_CREDENTIAL,
    };
  }

  /** A fresh shop without faults, as it opened in the morning. */
  reset(): void {
    this.shop = openShop();
    this.faults.clear();
    this.requests = [];
    this.answered.clear();
  }

  /** Fills the shelves with so many products, to see how the app copes. */
  stock(count: number): void {
    this.shop.products = goodsOnSale(count);
  }

  /** A token as the sign-in hands it out, for tests that start signed in. */
  tokenFor(staffId: number, lifetimeSeconds?: number): string {
    return tokenFor(staffId, lifetimeSeconds);
  }

  /** A page for print packs to run in, for tests, which have no browser. */
  readonly openPage = openPage;

  private personOf(c: Context): Staff {
    const person = staffOf(this.shop, c.req.header('Authorization'));
    if (!person) throw new Refusal('Please sign in again.', 401);
    return person;
  }

  private once(reference: string | undefined, act: () => unknown): unknown {
    if (!reference) return act();
    if (!this.answered.has(reference)) {
      const answer = act();
      this.answered.set(reference, answer);
      // What was refused has not been done, and may be asked for again.
      Promise.resolve(answer).catch(() => this.answered.delete(reference));
    }
    return this.answered.get(reference);
  }

  private async spoil(c: Context<Env>, name: string, next: () => Promise<void>): Promise<Response | void> {
    const fault = this.faults.take(name);
    switch (fault?.kind) {
      case 'delay':
        // A delay still under way does not keep a finished test run from ending.
        await new Promise((resolve) => setTimeout(resolve, fault.ms).unref());
        return next();
      case 'hold':
        await this.faults.keep(fault.until, leftBySender(c));
        return next();
      case 'drop':
        return hangUp(c);
      case 'lose':
        await next();
        return hangUp(c);
      case 'cut':
        await next();
        return breakOff(c);
      case 'status':
        return c.json({ success: false }, fault.status as 500);
      case 'text':
        return c.html(fault.text ?? '<html><body>Gateway</body></html>', (fault.status ?? 200) as 200);
      case 'refuse':
        return c.json({ success: false, error: fault.error }, (fault.status ?? 200) as 200);
      default:
        return next();
    }
  }
}

/** Starts a back office on this machine; port 0 takes any free one. `site` is a built browser app to serve. */
export async function openBackOffice({ port, site }: { port: number; site?: string }): Promise<BackOffice> {
  const office = new BackOffice(site);
  await new Promise<void>((resolve, reject) => {
    const server = serve(
      {
        fetch: office.app.fetch,
        port,
        hostname: '127.0.0.1',
        // Idle lines are the other side's to close: on a busy machine this one closed them under the next request.
        serverOptions: { keepAliveTimeout: 0 },
      },
      (info) => {
        office.url = `http://127.0.0.1:${info.port}`;
        resolve();
      },
    );
    server.on('error', reject);
    office.close = () =>
      new Promise((closed) => {
        server.close(() => closed());
        if ('closeAllConnections' in server) server.closeAllConnections();
      });
  });
  return office;
}
