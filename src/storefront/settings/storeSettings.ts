import { roundTo } from '../../foundation/texts/numbers';
import { parsed } from '../../foundation/records/rows';
import { readAmount, type Reading, valueOr } from '../../foundation/texts/typed';
import type { WebSettings } from '../storefrontClient';

/** The lines that take turns at the very top of the web store. Older ones were kept with commas between. */
export function parseSlides(stored = ''): string[] {
  const slides = parsed(stored);
  if (Array.isArray(slides)) return slides.map(String);
  return stored.split(',').flatMap((slide) => slide.trim() || []);
}

const slidesText = (slides: string[]): string =>
  JSON.stringify(slides.flatMap((slide) => slide.trim() || []));

const AMOUNTS = new Set([
  'cod_max_distance_km',
  'cod_min_order',
  'online_min_order',
  'partial_cod_value',
  'web_markup_percent',
]);

/** An amount without the commas that people type: the web store would read 1,000 as 1. */
const plain = (key: string, text: string): string =>
  AMOUNTS.has(key) ? String(valueOr(readAmount(text), text)) : text;

/** An amount that has to be asked about before anything is saved. */
export const unclearIn = (edits: WebSettings): Reading<number> | undefined =>
  Object.entries(edits)
    .map(([key, text = '']) => readAmount(AMOUNTS.has(key) ? text : ''))
    .find(({ is }) => is === 'unclear');

/** What is different from the stored settings, in the words in which it is stored. */
export function changesOf(
  settings: WebSettings,
  edits: WebSettings,
  slides: string[] | null,
): Record<string, string> {
  const changes = Object.entries(edits).map(([key, text = '']) => [key, plain(key, text)] as const);
  if (slides && slidesText(slides) !== slidesText(parseSlides(settings.text_slides)))
    changes.push(['text_slides', slidesText(slides)]);
  return Object.fromEntries(changes.filter(([key, text]) => text !== (settings[key] ?? '')));
}

const IN_SHOP = 500;

/** What ₹500 in the shop come to on the web store; nothing while both are the same. */
export function priceExample({ web_markup_percent = '', web_markup_round }: WebSettings): string {
  const markup = valueOr(readAmount(web_markup_percent), 0);
  if (markup <= 0) return '';
  const price = IN_SHOP * (1 + markup / 100);
  const step = Number(web_markup_round) || 1;
  const shown = web_markup_round === 'none' ? roundTo(price, 2) : Math.round(price / step) * step;
  return `₹${IN_SHOP} in the shop shows as ₹${shown} on the website`;
}
