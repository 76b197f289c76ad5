import { lastTen } from './accounts.ts';
import type { Product } from './catalogue.ts';
import { type ChatRow, customerOf } from './inbox.ts';
import type { Shop } from './shop.ts';
import { serverTime } from './time.ts';

/** What people say for a number; a half and a quarter are of a kilogram, whether they add "kilo" or not. */
const SAID = new Map(
  Object.entries({
    pav: '0.25 kg',
    paav: '0.25 kg',
    quarter: '0.25 kg',
    पाव: '0.25 kg',
    half: '0.5 kg',
    adha: '0.5 kg',
    aadha: '0.5 kg',
    आधा: '0.5 kg',
    ek: '1',
    एक: '1',
    dedh: '1.5',
    डेढ़: '1.5',
    do: '2',
    दो: '2',
    dhai: '2.5',
    ढाई: '2.5',
    teen: '3',
    तीन: '3',
  }),
);
const WEIGHT = /(?:(\d+) )?([\d.]+)(?:\/(\d+))?\s*(?:(kg|kilo|किलो)|gms?\b|g\b|grams?|ग्राम)/;
/** "3 box", "2 x 500g" and "500g x 2". */
const PACKS = /\b(\d{1,3})\s*(?:[x×*]|box|pack|dibb|डिब्ब)|[x×*]\s*(\d{1,2})\b/i;

/** So many packs of something, each of this weight where they say one. */
type Wish = { name: string; packs: number; grams?: number };
type Said = Partial<Omit<Wish, 'name'>>;

function amountIn(text: string): Said {
  const plain = text
    .toLowerCase()
    .normalize()
    .replace(/[a-z]+|[\u0900-\u097f]+/g, (word) => SAID.get(word) ?? word);
  const [, whole = 0, amount, parts, isKilos] = WEIGHT.exec(plain) ?? [];
  const [, before, behind] = PACKS.exec(plain) ?? [];
  const packs = Number(before ?? behind ?? 0);
  const number = parts ? Number(whole) + Number(amount) / Number(parts) : Number(amount);
  return {
    ...(number && { grams: Math.round(number * (isKilos ? 1000 : 1)), packs: 1 }),
    ...(packs && { packs }),
  };
}

/** People say "motichoor" for Motichoor Ladoo, but "sugar free kaju katli" for no Kaju Katli. */
function goodsIn(products: readonly Product[], text: string): Product | undefined {
  const words: string[] = text.toLowerCase().match(/\w+/g) ?? [];
  const said = products.map((product) => {
    if (product.hindi_name && text.includes(product.hindi_name)) return { product, told: 9, left: 0 };
    const name = product.name.toLowerCase().match(/\w+/g) ?? [];
    const told = name.filter((word) => words.includes(word)).length;
    return { product, told: words.includes(name[0]!) ? told : 0, left: name.length - told };
  });
  const [best] = said.sort((one, other) => other.told - one.told || one.left - other.left);
  return best?.told ? best.product : undefined;
}

const QUESTION = /\?|rate\b|price|kitne ka|कितने|भाव/i;
const NO_MORE = /nahi chahiye|mat |rehne do|cancel|नहीं चाहिए|मत /i;
const WEEK_MS = 7 * 86_400_000;

/** When the counter last billed or booked what a chat's customer wanted. What they order on the website is another matter. */
function lastOrdered(shop: Shop, chat: ChatRow): string {
  const customer = customerOf(shop, chat);
  const booked = [
    ...shop.counterOrders,
    // An order that is handed over becomes a bill too, and they may have written for more before that.
    ...shop.bills
      .filter(({ fields }) => !fields.source)
      .map(({ at, fields }) => ({ created_at: serverTime(at), fields })),
  ].filter(({ fields }) => lastTen(fields.cust_mobile) === customer?.mobile);
  return booked.reduce(
    (last, { created_at }) => (created_at > last ? created_at : last),
    serverTime(Date.now() - WEEK_MS),
  );
}

/**
 * What a customer wants, as the assistant reads it from all that they have written since their last order. Who asks
 * about goods has not ordered them yet, but "1 kilo, please" after that means them; and the last word on something
 * counts.
 */
export function readOrder(shop: Shop, chat: ChatRow): Wish[] {
  const since = lastOrdered(shop, chat);
  const order = new Map<Product, Said>();
  let topic: Product | undefined;
  for (const { direction, msg_type, message, created_at } of chat.messages) {
    if (direction !== 'incoming' || msg_type !== 'text' || created_at <= since) continue;
    for (const part of message.split(/,| aur | and | और |\n|\+/i)) {
      const said = amountIn(part);
      // A box of something is not always its gift box.
      const named = goodsIn(shop.products, part.replace(PACKS, ''));
      topic = named ?? topic;
      if (!topic || (!named && !said.grams)) continue;
      if (NO_MORE.test(part)) order.delete(topic);
      else if (said.grams || !QUESTION.test(message)) order.set(topic, { ...order.get(topic), ...said });
    }
  }
  return [...order].map(([{ name }, said]) => ({ name, packs: 1, ...said }));
}
