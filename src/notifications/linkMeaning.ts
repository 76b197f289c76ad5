import { isBatchWaiting } from '../foundation/records/batchStatus';
import type { FactoryBatch } from '../foundation/records/factoryBatch';
import { APP_SCHEME } from '../foundation/config';
import { num } from '../foundation/texts/numbers';
import { isOrderWaiting, type Order } from '../foundation/records/orderRecords';
import type { PageKey } from '../pages/pages';
import type { CurrentRecord, Effect } from './effects';
import type { PageParams } from '../ringing/notificationEvents';

/** A link that was opened in the app. */
export type DeepLink = {
  way: 'link';
  url: string;
  /** The link comes from a button of the native ringing card. */
  isFromRingingCard: boolean;
  mayOpen: (page: PageKey) => boolean;
};

const PLAIN_PAGES: readonly string[] = [
  'salary',
  'account',
  'instagram',
  'google_posts',
  'subscriptions',
  'online_payments',
] satisfies PageKey[];

type Target = { path: string; query: URLSearchParams };

function targetOf(url: string): Target | null {
  const [, scheme, path = '', query = ''] = /^([^:]+):\/\/([^?]*)\??(.*)$/s.exec(url) ?? [];
  if (scheme?.toLowerCase() !== APP_SCHEME) return null;
  return { path: path.replace(/\/$/, ''), query: new URLSearchParams(query) };
}

function factoryEffects(
  { query }: Target,
  { isFromRingingCard, mayOpen }: DeepLink,
  live?: CurrentRecord<FactoryBatch>,
): Effect[] {
  const id = num(query.get('batch_id'));
  const transferId = num(query.get('transfer_id'));
  if (!mayOpen('factory')) return [];
  if (live)
    return typeof live === 'object' && isBatchWaiting(live.status) ? [{ do: 'show batch', batch: live }] : [];
  if (transferId > 0 || query.get('tab') === 'incoming')
    return transferId > 0 && query.get('receive') === 'all'
      ? [{ do: 'receive transfer', id: transferId, asks: !isFromRingingCard }]
      : [];
  if (id > 0 && query.get('ack') === '1') return [{ do: 'acknowledge alert', id, asks: !isFromRingingCard }];
  return id > 0 ? [{ do: 'load batch', id, batchNo: '' }] : [];
}

function orderEffects(
  { query }: Target,
  { isFromRingingCard, mayOpen }: DeepLink,
  live?: CurrentRecord<Order>,
): Effect[] {
  const id = num(query.get('order_id'));
  if (!(id > 0) || !mayOpen('orders')) return [];
  if (!live) return [{ do: 'load order', id }];
  if (typeof live !== 'object') return [];
  return query.get('accept') === '1' && isOrderWaiting(live)
    ? [{ do: 'accept order', id, asks: !isFromRingingCard }]
    : [{ do: 'show order', order: live, isAsked: true }];
}

/**
 * The effects of a link. `live` is the record that an earlier call has asked to load, see `effectsOfArrival`. Any
 * web page can contain a link, so only links of the native ringing card change something without a confirmation.
 */
export function effectsOfLink(link: DeepLink, live?: CurrentRecord): Effect[] {
  const target = targetOf(link.url);
  if (!target) return [];
  const { path, query } = target;
  const open = (page: PageKey, params?: PageParams): Effect[] =>
    live ? [] : [{ do: 'open page', page, params }];
  if (PLAIN_PAGES.includes(path)) return open(path as PageKey);
  switch (path) {
    case 'whatsapp':
      return [{ do: 'open chat', waId: query.get('wa_id') ?? '' }, ...open('whatsapp')];
    case 'ads':
    case 'ad_approval':
    case 'ads_approval':
      return open('ads', { tab: query.get('tab') || (path === 'ads' ? 'campaigns' : 'approvals') });
    case 'factory':
    case 'manufacturing':
      return [...open('factory'), ...factoryEffects(target, link, live as CurrentRecord<FactoryBatch>)];
    default:
      return [...open('orders'), ...orderEffects(target, link, live as CurrentRecord<Order>)];
  }
}
