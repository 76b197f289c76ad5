import type { Hono } from 'hono';
import { bookEntryOf } from '../productBook.ts';
import { Refusal, requirePermission } from '../refusal.ts';
import type { Env, Paths } from '../server.ts';
import type { Shop } from '../shop.ts';

const MAX_BYTES = 60e6;

/** How many products show a file, whether they refer to it by path or by full URL. */
const countUses = ({ products }: Shop, path: string): number =>
  products.filter((product) =>
    [product.image, ...bookEntryOf(product).gallery.map(({ url }) => url)].some((url) => url.endsWith(path)),
  ).length;

export const mediaPaths: Paths = {
  'GET /media': ({ shop, fields }) => {
    const wanted = fields.search?.toLowerCase() ?? '';
    const found = shop.media.filter(({ title }) => title.toLowerCase().includes(wanted));
    const [page, limit] = [Number(fields.page), Number(fields.limit)];
    return {
      media: found.slice((page - 1) * limit, page * limit).map(({ content: _content, ...file }) => ({
        ...file,
        usage_count: countUses(shop, file.file_path),
      })),
      total: found.length,
      current: page,
    };
  },
  'POST /media/upload': async ({ shop, body: { file } }) => {
    if (!(file instanceof File) || !/^(image|video)\//.test(file.type))
      throw new Refusal('This is no picture.');
    if (file.size > MAX_BYTES) throw new Refusal('This file is too large.');
    const id = Math.max(5000, ...shop.media.map((one) => one.id)) + 1;
    const row = {
      id,
      title: file.name,
      file_path: `uploads/library/${id}-${file.name}`,
      file_size: file.size,
    };
    const content = { type: file.type, bytes: new Uint8Array(await file.arrayBuffer()) };
    shop.media = [{ ...row, content }, ...shop.media];
    return { ...row, url: row.file_path };
  },
  'POST /media/delete': (call) => {
    requirePermission('page_media', call);
    const ids = call.body.ids as number[];
    call.shop.media = call.shop.media.filter(({ id }) => !ids.includes(id));
  },
};

/** Serves uploaded files, as the media host does. */
export function serveUploadedMedia(app: Hono<Env>, shop: () => Shop): void {
  app.get('/media/uploads/library/:file', (c) => {
    const path = `uploads/library/${c.req.param('file')}`;
    const content = shop().media.find(({ file_path }) => file_path === path)?.content;
    return content
      ? c.body(new Uint8Array(content.bytes), 200, { 'Content-Type': content.type })
      : c.notFound();
  });
}
