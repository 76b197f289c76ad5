import { bookCount } from '../factoryStock.ts';
import { FlatReply } from '../flatReply.ts';
import { bookEntryOf, type BoundCode, fullProduct, productFromForm, productListRow } from '../productBook.ts';
import { type Product, replaceProduct } from '../catalogue.ts';
import { announceRates } from '../pushes.ts';
import { Refusal, requirePermission } from '../refusal.ts';
import type { Call, Paths } from '../server.ts';
import type { Shop } from '../shop.ts';

/** The units in which products are sold, most used first. */
const UNITS = ['Kg', 'Pcs', 'Box', 'Jar'];

function requireProduct({ products }: Shop, id: unknown): Product {
  const product = products.find((one) => one.id === Number(id));
  if (!product) throw new Refusal('This product is no longer in the book.', 404);
  return product;
}

const includesText = (text: string, part = ''): boolean => text.toLowerCase().includes(part.toLowerCase());

type Issue = { field: string; severity: string; message: string; fix?: string };

/** Basic checks of a product's form. The demo shop has no AI for further ones. */
function findIssues(shop: Shop, { id, name: given, qualities_json }: Call['fields']): Issue[] {
  const name = String(given);
  const tidy = name.replace(/\s+/g, ' ').replace(/(^| )[a-z]/g, (start) => start.toUpperCase());
  const twin = shop.products.find(
    (one) => one.id !== Number(id) && one.name.toLowerCase() === tidy.toLowerCase(),
  );
  const grades = JSON.parse(String(qualities_json)) as { name: string; price_per_kg: number }[];
  return [
    ...(twin
      ? [{ field: 'name', severity: 'block', message: `"${twin.name}" is in the book already.` }]
      : []),
    ...(tidy === name
      ? []
      : [
          {
            field: 'name',
            severity: 'fix',
            message: 'Names start with capitals, one blank between words.',
            fix: tidy,
          },
        ]),
    ...grades.flatMap((grade, nth) =>
      /^[a-z]/.test(grade.name)
        ? [
            {
              field: `qualities.${nth}`,
              severity: 'fix',
              message: `Write the grade "${grade.name}" with a capital.`,
              fix: grade.name[0]!.toUpperCase() + grade.name.slice(1),
            },
          ]
        : [],
    ),
  ];
}

export const productPaths: Paths = {
  'GET /products': (call) => {
    requirePermission('page_products', call);
    const { shop, fields } = call;
    const found = shop.products.filter(
      ({ name, category_ids }) =>
        includesText(name, fields.q) && (!fields.cat_id || category_ids === fields.cat_id),
    );
    return {
      products: found.slice(0, Number(fields.limit ?? 500)).map((product) => productListRow(shop, product)),
      total: found.length,
      categories: shop.categories,
      suppliers: [],
    };
  },
  'GET /products/units': ({ shop }) =>
    UNITS.map((name, nth) => ({
      id: nth + 1,
      name,
      description: '',
      is_weight: Number(name === 'Kg'),
      usage_count: shop.products.filter(({ unit }) => unit === name).length,
      status: 1,
    })),
  'GET /products/:id': (call) => {
    requirePermission('page_products', call);
    return fullProduct(call.shop, requireProduct(call.shop, call.fields.id));
  },
  'POST /products/save': (call) => {
    requirePermission('page_products', call);
    const { shop, body } = call;
    const product = productFromForm(shop, body);
    if (Number(body.id)) replaceProduct(shop, product);
    else shop.products = [...shop.products, product];
    announceRates(shop);
    return { id: product.id };
  },
  'POST /products/verify': ({ shop, body }) => {
    const issues = findIssues(shop, body as Call['fields']);
    return new FlatReply({
      ok: !issues.some(({ severity }) => severity === 'block'),
      issues,
      checkedWithAi: false,
      suggestedName: issues.find(({ field, fix }) => field === 'name' && fix)?.fix,
    });
  },
  'POST /products/adjust-stock': (call) => {
    requirePermission('edit_inventory', call);
    bookCount(call.shop, Number(call.body.quality_id), 'shop', call.body);
  },
  'POST /products/categories/save': (call) => {
    requirePermission('page_products', call);
    const { categories } = call.shop;
    const { name, parent_id, image, status } = call.body;
    const id = Number(call.body.id) || Math.max(0, ...categories.map((one) => one.id)) + 1;
    const twin = categories.find(
      (one) => one.id !== id && includesText(one.name, String(name)) && includesText(String(name), one.name),
    );
    if (twin) throw new Refusal(`There is a category "${twin.name}" already.`);
    const saved = {
      id,
      name: String(name),
      parent_id: Number(parent_id),
      image: String(image),
      status: Number(status),
    };
    const isKnown = categories.some((one) => one.id === id);
    call.shop.categories = isKnown
      ? categories.map((one) => (one.id === id ? saved : one))
      : [...categories, saved];
    return { id };
  },
  'POST /products/categories/delete': (call) => {
    requirePermission('page_products', call);
    const { shop, body } = call;
    shop.categories = shop.categories.filter(({ id }) => id !== Number(body.id));
  },
  'POST /products/categories/move': (call) => {
    requirePermission('page_products', call);
    const { shop, body } = call;
    const moved = new Set(body.product_ids as number[]);
    shop.products = shop.products.map((product) =>
      moved.has(product.id) ? { ...product, category_ids: String(body.category_id) } : product,
    );
  },
  'POST /products/:id/barcode': (call) => {
    if (call.staff.role !== 'owner') throw new Refusal('Only the owner changes barcodes.', 403);
    const { shop, fields, body } = call;
    const product = requireProduct(shop, fields.id);
    const barcode = String(body.barcode);
    const variation_id = Number(body.variation_id ?? 0);
    const quality_id = Number(body.quality_id ?? 0);
    const others = bookEntryOf(product).codes.filter(
      (code) => code.variation_id !== variation_id || code.quality_id !== quality_id,
    );
    const isTaken = (one: Product): boolean =>
      (one.barcode === barcode && (one !== product || !!quality_id)) ||
      (one === product ? others : bookEntryOf(one).codes).some((code) => code.barcode === barcode);
    const holder = barcode && shop.products.find(isTaken);
    if (holder) throw new Refusal(`This code belongs to ${holder.name} already.`);
    const bound: BoundCode = { barcode, variation_id, quality_id };
    const changed: Product = quality_id
      ? { ...product, book: { ...product.book, codes: barcode ? [...others, bound] : others } }
      : { ...product, barcode };
    replaceProduct(shop, changed);
    return new FlatReply({
      barcode: changed.barcode || null,
      variation_id: variation_id || null,
      quality_id: quality_id || null,
      batches: bookEntryOf(changed).codes,
    });
  },
  'POST /seo/describe': ({ body }) =>
    new FlatReply({
      data: {
        long_description: `${String(body.name)} from our own kitchen, made in small batches with pure ingredients and packed fresh for your family.`,
        meta_title: `Buy ${String(body.name)} Online`,
        meta_description: `Fresh ${String(body.name)}, delivered to your door.`,
        benefits: ['Made fresh every day', 'No added colours'],
        suggested_tags: ['Festive'],
        keywords: [String(body.name).toLowerCase(), 'fresh sweets'],
        storage: 'Keep in a cool and dry place.',
        is_veg: true,
        shelf_life_days: 15,
        serving_size_g: 25,
        nutrition: { energy_kcal: 456, protein_g: 9.5, carbs_g: 58, total_fat_g: 21 },
      },
      fallback: true,
    }),
};
