import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type HttpBindings, serve } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { type Context, Hono } from 'hono';
import { compress } from 'hono/compress';
import { cors } from 'hono/cors';
import { answerForm, isBare } from './answerForms.ts';
import { demoProducts } from './catalogue.ts';
import { isBookedOnce, withoutExtraFields } from './extraFields.ts';
import { type Fault, Faults } from './faults.ts';
import { FlatReply } from './flatReply.ts';
import { printPackKey, servePrintPacks } from './printPacks.ts';
import { RECEIPT_PRINTER, serveReceiptPrinter } from './receiptPrinter.ts';
import { openScriptPage } from './packs/scriptPage.ts';
import { Refusal } from './refusal.ts';
import { momentOf } from './time.ts';
import { staffFromToken, tokenFor } from './tokens.ts';
import { aiSecurityPaths } from './routes/aiSecurity.ts';
import { ads, serveAdPreviews } from './routes/ads.ts';
import { adsPilot } from './routes/adsPilot.ts';
import { bills } from './routes/bills.ts';
import { bookings } from './routes/bookings.ts';
import { catalogue, serveProductPictures } from './routes/catalogue.ts';
import { customers } from './routes/customers.ts';
import { dashboard } from './routes/dashboard.ts';
import { factory, factoryPaths } from './routes/factory.ts';
import { factoryStockPaths } from './routes/factoryStock.ts';
import { godownPaths, lotActions } from './routes/godowns.ts';
import { giftPaths, serveGiftPages } from './routes/gifts.ts';
import { inbox, serveInbox } from './routes/inbox.ts';
import { labels } from './routes/labels.ts';
import { serveMaps } from './routes/mapPictures.ts';
import { mediaPaths, serveUploadedMedia } from './routes/media.ts';
import { mixes } from './routes/mixes.ts';
import { moneyPaths } from './routes/money.ts';
import { onlinePaymentPaths } from './routes/onlinePayments.ts';
import { orderAlerts } from './routes/orderAlerts.ts';
import { orderPaths, orders, serveBagPhotos } from './routes/orders.ts';
import { packing } from './routes/packing.ts';
import { parcels } from './routes/parcels.ts';
import { partyActions, partyPaths } from './routes/parties.ts';
import { placePaths, places } from './routes/places.ts';
import { postQueuePaths } from './routes/postQueues.ts';
import { productPaths } from './routes/products.ts';
import { purchasePaths } from './routes/purchases.ts';
import { pushTokens, servePushes } from './routes/pushes.ts';
import { serveQrPictures } from './routes/qrPictures.ts';
import { FLEET_CREDENTIAL, PRINT_QUEUE_SECRET, serveRealtimeDatabase } from './routes/realtime.ts';
import { receiptPaths } from './routes/receipts.ts';
import { reportPaths } from './routes/reports.ts';
import { returnPaths } from './routes/returns.ts';
import { reviews } from './routes/reviews.ts';
import { signIn } from './routes/signIn.ts';
import { staff } from './routes/staff.ts';
import { serveReelVideos, storefrontPaths } from './routes/storefront.ts';
import { subscriptionPaths } from './routes/subscriptions.ts';
import { supportRequestPaths } from './routes/supportRequests.ts';
import { serveVersions } from './routes/versions.ts';
import { wages } from './routes/wages.ts';
import { createShop, type Shop, type Staff } from './shop.ts';

export type Fields = Record<string, string>;

/** A request of a signed-in person. `at` is when the person acted: the request may have waited since then. */
export type Call = { shop: Shop; staff: Staff; fields: Fields; at: number };

/** Handlers of form actions. They return the answer's data, or throw a Refusal. */
export type Actions = Record<string, (call: Call) => unknown>;

/**
 * Handlers of JSON requests, by method and path ("POST /orders/:id/status"). `fields`
 * includes the path's parameters.
 */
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

/** Sends JSON with an ETag, and with its length, so that small answers are not compressed. */
function sendJson(c: Context, content: object, status = 200): Response {
  const text = JSON.stringify(content, answerForm);
  const etag = `"${createHash('sha1').update(text).digest('base64url')}"`;
  // A client that already has this answer gets only status 304. Compression has put W/ before its ETag.
  if (status === 200 && c.req.header('If-None-Match')?.replace('W/', '') === etag)
    return c.body(null, 304, { ETag: etag });
  return c.body(text, status as 200, {
    'Content-Type': 'application/json',
    'Content-Length': String(Buffer.byteLength(text)),
    ETag: etag,
  });
}

/** Answers like the real back office, with `success` and either the data or the reason for a refusal. */
async function answer(c: Context, request: string, act: () => unknown): Promise<Response> {
  try {
    const payload = await act();
    if (isBare(request)) return sendJson(c, { success: true, data: null });
    return sendJson(c, {
      success: true,
      ...(payload instanceof FlatReply ? payload.fields : { data: payload ?? null }),
    });
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return sendJson(c, { success: false, error: error.message, ...error.details }, error.status);
  }
}

/** Closes the connection without an answer, as if the phone had lost its signal. */
function hangUp(c: Context<Env>): Response {
  const socket = c.env?.incoming?.socket;
  if (!socket) throw new TypeError('Network request failed');
  socket.destroy();
  return new Response(null, { status: 503 });
}

/** Resolves when the phone has stopped waiting. */
const leftBySender = (c: Context<Env>): Promise<unknown> =>
  new Promise((resolve) => c.env?.outgoing?.once('close', resolve));

/** Closes the connection after the first part of the answer. */
function breakOff(c: Context<Env>): void {
  c.env?.outgoing?.once('finish', () => c.env.incoming?.socket.destroy());
  c.res = undefined;
  c.res = new Response('{"success":', { headers: { 'Content-Length': '99' } });
}

export class BackOffice {
  shop: Shop = createShop();
  readonly faults = new Faults();
  /** The action or path of every request, in order of arrival. */
  requests: string[] = [];
  /** Results by `client_ref`, so that a repeated write gets the first result and is not booked again. */
  private answered = new Map<string, unknown>();
  readonly app = new Hono<Env>();
  url = '';
  /** Whether answers have a Date header. Tests that change the browser's clock turn it off. */
  tellsTime = true;
  /** Books most repeated writes again, as a back office does that knows `client_ref` only where it has to. */
  ignoresReferences = false;
  /** Ignores the fields in extraFields.ts, as a back office does that does not know them. */
  ignoresExtraFields = false;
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
      return (await this.applyFault(c, name, next)) ?? undefined;
    });

    app.all(SALES, async (c) => {
      const sent = await fieldsOf(c);
      const fields = this.knownFields(sent.action ?? '', sent);
      if (fields.action === 'kq_ping') return c.json({ success: true });
      return answer(c, fields.action ?? '', () => {
        const act = ACTIONS[fields.action ?? ''];
        const person = this.personOf(c);
        if (!act) throw new Refusal(`Unknown action ${fields.action}`, 404);
        const call = { shop: this.shop, staff: person, fields, at: momentOf(fields.happened_at) };
        return this.once(fields.action ?? '', fields.client_ref, () => act(call));
      });
    });
    for (const [endpoint, act] of Object.entries(signIn)) {
      app.post(SALES + endpoint, async (c) => {
        const fields = await fieldsOf(c);
        return answer(c, endpoint, () => act(this.shop, fields, () => this.personOf(c)));
      });
    }
    for (const [route, act] of Object.entries(PATHS)) {
      const [method = '', path] = route.split(' ');
      app.on(method, `/api/v1${path}`, async (c) => {
        const isForm = c.req.header('Content-Type')?.startsWith('multipart/');
        const sent: Record<string, unknown> = await (isForm ? c.req.parseBody() : c.req.json()).catch(
          () => ({}),
        );
        const body = this.knownFields(route, sent);
        const fields = { ...c.req.query(), ...c.req.param() };
        return answer(c, route, () => {
          const at = momentOf(body.happened_at);
          const call = { shop: this.shop, staff: this.personOf(c), fields, body, at };
          return this.once(route, body.client_ref as string | undefined, () => act(call));
        });
      });
    }
    serveVersions(app, () => this.shop);
    serveRealtimeDatabase(app, () => this.shop);
    servePrintPacks(app, () => this.shop);
    serveReceiptPrinter(app, () => this.shop);
    servePushes(app, () => this.shop);
    serveQrPictures(app);
    serveMaps(app);
    serveProductPictures(app, () => this.shop);
    serveUploadedMedia(app, () => this.shop);
    serveReelVideos(app);
    serveGiftPages(app, () => this.shop);
    serveAdPreviews(app, () => this.shop);
    serveBagPhotos(app, () => this.shop);
    serveInbox(app, () => this.shop);
    if (!site) return;
    // The built page gets its settings here instead of from the build.
    const page = readFileSync(join(site, 'index.html'), 'utf8');
    const settings = `<meta name="settings" content='${JSON.stringify(this.settings)}'>`;
    app.get('/', (c) => c.html(page.replace('</head>', `${settings}$&`)));
    app.get('*', serveStatic({ root: site }));
  }

  /** The build settings for an app that uses this back office. */
  get settings(): Record<string, string> {
    return {
      EXPO_PUBLIC_BACK_OFFICE_URL: this.url,
      EXPO_PUBLIC_PRINT_PACK_KEY: printPackKey(),
      EXPO_PUBLIC_PRINT_QUEUE_SECRET: PRINT_QUEUE_SECRET,
      EXPO_PUBLIC_RECEIPT_PRINTER: RECEIPT_PRINTER,
      EXPO_PUBLIC_FLEET_CREDENTIAL: FLEET_CREDENTIAL,
    };
  }

  /** Starts again with a fresh shop and without faults. */
  reset(): void {
    this.shop = createShop();
    this.faults.clear();
    this.requests = [];
    this.answered.clear();
    this.ignoresReferences = false;
    this.ignoresExtraFields = false;
  }

  /** Gives the shop this many products, to see how the app copes. */
  stock(count: number): void {
    this.shop.products = demoProducts(count);
  }

  /** A token like those from the sign-in, for tests that start signed in. */
  tokenFor(staffId: number, lifetimeSeconds?: number): string {
    return tokenFor(staffId, lifetimeSeconds);
  }

  /** Runs the scripts of print packs in tests, which have no browser. */
  readonly openPage = openScriptPage;

  private personOf(c: Context): Staff {
    const person = staffFromToken(this.shop, c.req.header('Authorization'));
    if (!person) throw new Refusal('Please sign in again.', 401);
    return person;
  }

  private knownFields<T extends object>(request: string, sent: T): T {
    return this.ignoresExtraFields ? withoutExtraFields(request, sent) : sent;
  }

  private once(request: string, reference: string | undefined, act: () => unknown): unknown {
    if (!reference || (this.ignoresReferences && !isBookedOnce(request))) return act();
    if (!this.answered.has(reference)) {
      const answer = act();
      this.answered.set(reference, answer);
      // A refused request was not carried out, so it may be sent again.
      Promise.resolve(answer).catch(() => this.answered.delete(reference));
    }
    return this.answered.get(reference);
  }

  private async applyFault(
    c: Context<Env>,
    name: string,
    next: () => Promise<void>,
  ): Promise<Response | void> {
    const fault = this.faults.take(name);
    switch (fault?.kind) {
      case 'delay':
        // Without unref, a delay that is still running would keep a finished test run from ending.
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
        // Leave it to the client to close idle connections: on a busy machine the server closed them just as
        // the next request came in.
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
