import type { MessageRow } from './inbox.ts';
import type { Shop } from './shop.ts';

const HALVES: [RegExp, number][] = [
  [/half|aadha|आधा/i, 500],
  [/pav|quarter|पाव/i, 250],
];

function gramsIn(text: string): number | undefined {
  const [, amount, unit = ''] = /([\d.]+)\s*(kg|kilo|किलो|gms?\b|g\b|grams?)/i.exec(text) ?? [];
  if (amount) return Math.round(Number(amount) * (/^(k|क)/i.test(unit) ? 1000 : 1));
  return HALVES.find(([word]) => word.test(text))?.[1];
}

/** What a customer has ordered, as the assistant reads it from the last messages. */
export function readOrder({ products }: Shop, messages: MessageRow[]): { name: string; grams?: number }[] {
  const heard = messages.filter(({ direction, msg_type }) => direction === 'incoming' && msg_type === 'text');
  return heard
    .slice(-6)
    .flatMap(({ message }) => message.split(/,| aur | and | और |\n/i))
    .flatMap((part) => {
      const text = part.toLowerCase();
      const named = products.flatMap((product) =>
        [product.name.toLowerCase(), product.hindi_name]
          .filter((name) => name && text.includes(name))
          .map((name) => ({ product, length: name.length })),
      );
      // Whoever wants "sugar free kaju katli" wants no kaju katli.
      const found = named.sort((one, other) => other.length - one.length)[0]?.product;
      const grams = gramsIn(part);
      return found ? [{ name: found.name, ...(grams && { grams }) }] : [];
    });
}
