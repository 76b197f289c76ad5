import type { Hono } from 'hono';
import type { Env } from '../server.ts';
import type { Shop } from '../shop.ts';

/** Serves the oldest version of the Android package that may still be used, under each of its three URLs. */
export function serveVersions(app: Hono<Env>, shop: () => Shop): void {
  for (const path of ['/apk/kvr/version.json', '/api/v1/sales/app-version', '/updates/kvr/version.json']) {
    app.get(path, (c) => c.json(shop().manifest));
  }
}
