import { num, pickNumbers } from '../foundation/texts/numbers';
import { UnreadableError } from '../foundation/requests/failures';
import { isTruthyFlag, numOrNull, optionalList, recordOrEmpty, type Row } from '../foundation/records/rows';
import { pickTexts, textOf } from '../foundation/texts/text';
import { hasPin } from '../places/orderPlace';

export type AdPlatform = 'meta' | 'google';

/** An id of Meta or Google, which is sent back exactly as it came. */
export type PlatformId = string | number;

/**
 * A place where ads are shown. It keeps the fields that this app does not use, because saving sends the whole
 * place back.
 */
export type AdsPlace = Row & { name: string };

/** The state of the ads AI, with its budget and results. Amounts are in rupees, for the current month. */
export type AdsPilotState = ReturnType<typeof parsePilotState>;

export type PilotCampaign = ReturnType<typeof campaignOf>;

/**
 * Returns a part of a reply. Throws if it is missing, so that a broken reply does not look like an empty one.
 */
export function requireReplyPart(reply: Row, name: string): unknown {
  if (!reply[name]) throw new UnreadableError(`The ads service sent no ${name}.`);
  return reply[name];
}

export const adPlatformOf = ({ platform }: Row): AdPlatform => (platform === 'meta' ? 'meta' : 'google');
export const platformIdOf = ({ id }: Row): PlatformId => (typeof id === 'number' ? id : textOf(id));
export const textList = (value: unknown): string[] =>
  Array.isArray(value) ? value.map((text) => textOf(text)).filter(Boolean) : [];
export const isAdActive = ({ status }: Row): boolean => status === 'ACTIVE' || status === 'ENABLED';

export const parseAdsPlace = (place: Row): AdsPlace => ({ ...place, name: textOf(place.name) });

const campaignOf = (row: Row) => ({
  id: platformIdOf(row),
  name: textOf(row.name),
  platform: adPlatformOf(row),
  /** Null if its budget is for the whole run. */
  dailyBudget: numOrNull(row.daily_budget),
  isActive: isAdActive(row),
});

export function parsePilotState(reply: Row) {
  const config = recordOrEmpty(requireReplyPart(reply, 'config'));
  const budget = recordOrEmpty(reply.budget);
  const wallet = recordOrEmpty(budget.wallet);
  const shop = pickNumbers(recordOrEmpty(reply.shop), 'lat', 'lng');
  const funnel = recordOrEmpty(reply.funnel);
  return {
    config: {
      /** The monthly budget; 0 if none is set. */
      monthly: num(config.monthly),
      /** Auto mode, in which the AI runs ads by itself. */
      on: isTruthyFlag(config.on),
      usingDefaultArea: isTruthyFlag(config.usingDefaultArea),
    },
    budget: reply.budget
      ? {
          /** `daily` is today's budget. It is divided into `metaDaily` and `googleDaily`. */
          ...pickNumbers(budget, 'spent', 'remaining', 'daysLeft', 'daily', 'metaDaily', 'googleDaily'),
          metaConnected: isTruthyFlag(budget.metaConnected),
          googleConnected: isTruthyFlag(budget.googleConnected),
          /** The balance of a prepaid Meta account; null for all others. */
          wallet: isTruthyFlag(wallet.isPrepay) ? numOrNull(wallet.balance) : null,
        }
      : null,
    budgetError: textOf(reply.budgetError),
    /** Only the campaigns that the AI has made. */
    campaigns: optionalList(reply, 'campaigns')
      .filter(({ status }) => status !== 'REMOVED')
      .map(campaignOf),
    shop: hasPin(shop) ? shop : null,
    areas: optionalList(reply, 'areas').map(parseAdsPlace),
    funnel: {
      ...pickNumbers(funnel, 'views', 'clicks', 'orders', 'revenue'),
      siteVisits: num(funnel.site_visits),
    },
    /** Of all visitors of the web store, not only those who came from ads. */
    totals: pickNumbers(recordOrEmpty(reply.totals), 'visits', 'carts', 'purchases', 'revenue'),
    ideas: optionalList(reply, 'ideas').map((row) => ({
      id: platformIdOf(row),
      ...pickTexts(row, 'title', 'detail', 'action'),
    })),
  };
}
