import { unlessSlow } from '../foundation/turns/unlessSlow';
import { listenerSet } from '../foundation/turns/listenerSet';
import { num } from '../foundation/texts/numbers';
import { getCached, setCached } from '../foundation/offline/cache';
import { salesPost } from '../foundation/requests/transport';
import type { PosCatalog } from '../foundation/records/catalogRecords';
import { isRecent } from '../foundation/texts/time';
import { printPack } from './printPack';
import { clock } from '../platform/clock';

/** Draws the labels. */
export const labelPack = printPack('Label', 'KVRLabel');

/** The pack reads more of it than stands here. */
type KitProduct = {
  id: number;
  qualities: { id: number; price_per_kg?: unknown }[];
  variations: { id: number; quality_id: number; price?: unknown }[];
};

/** All that the phone needs to draw labels by itself. */
export type LabelKit = {
  products: KitProduct[];
  designs: Record<string, unknown>;
  seller: unknown;
  pack_version?: string;
};

const KEY = 'labels/kit';
const PATIENCE_MS = 4000;

/** Whoever shows a label hears when it may look different. */
export const onLabelKit = listenerSet<[]>();

/**
 * What happens to kits is numbered: a phone's clock may be set back meanwhile. A stored one came before all
 * others.
 */
let turns = 0;
let held: { kit: LabelKit; turn: number; at: number } | null = null;
/** When the phone heard of prices that the kit did not have. */
let pricesChanged = { turn: 0, at: 0 };

/** The kit's prices no longer hold. */
export const hasOldPrices = (): boolean => !!held && held.turn < pricesChanged.turn;

/** Whether something that was stored at a moment may carry prices that no longer hold. */
export const isOutdated = (at: number): boolean => at < pricesChanged.at;

function hold(kit: LabelKit, turn: number, at: number): void {
  // Asked for earlier and answered later, it would bring the old prices back.
  if (held && turn < held.turn) return;
  held = { kit, turn, at };
  labelPack(kit.pack_version).catch(() => {});
  onLabelKit.tell();
}

export async function fetchKit(): Promise<void> {
  const turn = ++turns;
  const at = clock.now();
  const kit = await salesPost<Partial<LabelKit> | null>('kq_label_kit');
  if (!Array.isArray(kit?.products) || !kit.designs) throw new Error('Label kit missing');
  hold(kit as LabelKit, turn, at);
  void setCached(KEY, kit);
}

/** Waits for a while; what takes longer goes on by itself. */
const patiently = (work: Promise<void>, ms = PATIENCE_MS): Promise<void> =>
  unlessSlow(
    ms,
    work.catch(() => {}),
  );

/** Fetches a new kit when the one at hand is older than this. */
export async function refreshKit(maxAgeMs: number, waitMs?: number): Promise<void> {
  if (!held || !isRecent(held.at, maxAgeMs)) await patiently(fetchKit(), waitMs);
}

let renewing: Promise<void> | null = null;

function renew(): Promise<void> {
  const mine = patiently(fetchKit()).finally(() => {
    if (renewing === mine) renewing = null;
  });
  renewing = mine;
  return mine;
}

/** Prices have changed: no label is drawn from the old kit any more. */
export function renewKit(): void {
  pricesChanged = { turn: ++turns, at: clock.now() };
  void renew();
  onLabelKit.tell();
}

/** The kit with the prices that hold now, from memory, the phone's copy or the back office; null when there is none. */
export async function currentKit(): Promise<LabelKit | null> {
  if (!held) {
    const copy = await getCached<LabelKit>(KEY);
    if (copy) hold(copy.data, 0, copy.at);
    else await patiently(fetchKit(), 30_000);
  }
  if (hasOldPrices()) await (renewing ?? renew());
  return hasOldPrices() ? null : (held?.kit ?? null);
}

/** Follows the catalogue: a kit with other prices goes at once, and an older one is refreshed. */
export function followCatalogue({ products }: PosCatalog): void {
  const prices = new Map<string, unknown>();
  for (const { qualities, variations } of held?.kit.products ?? []) {
    for (const { id, price_per_kg } of qualities) prices.set(`grade ${id}`, price_per_kg);
    for (const { id, price } of variations) prices.set(`pack ${id}`, price);
  }
  const isOther = (key: string, price: number): boolean => num(prices.get(key), price) !== price;
  const hasChanged = products.some(
    ({ qualities, variation_prices: packs }) =>
      qualities.some(({ id, price_per_kg }) => isOther(`grade ${id}`, price_per_kg)) ||
      packs.some(({ id, price }) => isOther(`pack ${id}`, price)),
  );
  if (hasChanged) renewKit();
  else void refreshKit(30_000, 0);
}
