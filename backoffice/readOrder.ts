import type { Product } from './catalogue.ts';
import type { MessageRow } from './inbox.ts';
import type { Shop } from './shop.ts';

const HALVES: [RegExp, number][] = [
  [/half|aadha|आधा/i, 500],
  [/pav\b|quarter|पाव/i, 250],
];

function gramsIn(text: string): number | undefined {
  const [, amount, unit = ''] = /([\d.]+)\s*(kg|kilo|किलो|gms?\b|g\b|grams?|ग्राम)/i.exec(text) ?? [];
  if (amount) return Math.round(Number(amount) * (/^(k|क)/i.test(unit) ? 1000 : 1));
  return HALVES.find(([word]) => word.test(text))?.[1];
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
const A_TALK_MS = 12 * 3_600_000;

/**
 * What a customer has ordered, as the assistant reads it from today's talk. Who asks about goods has not
 * ordered them yet, but "1 kilo, please" after that means them; and the last word on something counts.
 */
export function readOrder({ products }: Shop, messages: MessageRow[]): { name: string; grams?: number }[] {
  const at = ({ created_at }: MessageRow): number => Date.parse(created_at.replace(' ', 'T'));
  const heard = messages.filter(({ direction, msg_type }) => direction === 'incoming' && msg_type === 'text');
  const start = heard.length ? at(heard.at(-1)!) - A_TALK_MS : 0;
  const order = new Map<Product, number | undefined>();
  let topic: Product | undefined;
  for (const message of heard.filter((one) => at(one) > start)) {
    for (const part of message.message.split(/,| aur | and | और |\n|\+/i)) {
      const grams = gramsIn(part);
      const named = goodsIn(products, part);
      topic = named ?? topic;
      if (!topic || (!named && !grams)) continue;
      if (NO_MORE.test(part)) order.delete(topic);
      else if (grams || !QUESTION.test(message.message)) order.set(topic, grams ?? order.get(topic));
    }
  }
  return [...order].map(([{ name }, grams]) => ({ name, ...(grams && { grams }) }));
}
