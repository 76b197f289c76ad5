import { num } from '../foundation/texts/numbers';
import { beforeSignOut } from '../foundation/session/session';
import { adsFetch } from './adsService';
import { clock } from '../platform/clock';
import { textOf } from '../foundation/texts/text';

/** The ad totals of one range of dates, Meta and Google together. Money is in rupees. */
export type AdsOverview = ReturnType<typeof overviewOf>;

type Stats = Record<string, unknown>;
type Answer = { stats: Stats; at: number };

const overviews = new Map<string, AdsOverview>();
/** The last good answer by path. It is used again while a platform does not answer. */
const answers = new Map<string, Answer>();
beforeSignOut.add(() => {
  overviews.clear();
  answers.clear();
});

async function ask(path: string): Promise<Answer | null> {
  try {
    const { stats } = await adsFetch<{ stats: Stats }>(path, { isLenient: true });
    answers.set(path, { stats: stats ?? {}, at: clock.now() });
  } catch {
    // Use the last answer. The time of the figures tells how old they are.
  }
  return answers.get(path) ?? null;
}

/** Reads "₹1,000.50" as 1000.5, because Meta sends its spend as text. */
const parseAmount = (text: unknown): number => num(textOf(text).replace(/[^\d.]/g, ''));

function overviewOf(metaAnswer: Answer | null, googleAnswer: Answer | null) {
  const meta = metaAnswer?.stats ?? {};
  const google = googleAnswer?.stats ?? {};

  const metaSpent = parseAmount(meta.spent_this_month);
  const googleSpent = num(google.spend);
  const totalSpend = metaSpent + googleSpent;
  const totalClicks = num(meta.total_clicks) + num(google.clicks);
  const totalImpressions = num(meta.total_impressions) + num(google.impressions);
  const totalConversions = num(meta.total_leads) + num(google.conversions);
  // Google's figures do not tell how many campaigns there are, so its account counts as one once it has spent
  // money.
  const googleCampaigns = googleSpent > 0 ? 1 : 0;

  return {
    totalSpend,
    metaSpent,
    googleSpent,
    totalClicks,
    totalImpressions,
    totalConversions,
    totalLeads: totalConversions,
    activeCampaigns: num(meta.active_campaigns) + googleCampaigns,
    totalCampaigns: num(meta.total_campaigns) + googleCampaigns,
    /** Click-through rate in percent. */
    avgCtr: totalImpressions > 0 ? (totalClicks / totalImpressions) * 100 : 0,
    /** Cost per click in rupees. */
    avgCpc: totalClicks > 0 ? totalSpend / totalClicks : 0,
    /** When each platform last answered; null if it has not answered yet. */
    metaAt: metaAnswer?.at ?? null,
    googleAt: googleAnswer?.at ?? null,
  };
}

/**
 * Adds up both platforms. `range` only applies to Google: Meta's figures are always those of the current month.
 * Never fails, because a platform that has not answered yet counts as zero.
 */
export async function fetchAdsOverview(range = 'last_30d'): Promise<AdsOverview> {
  const overview = overviewOf(...(await Promise.all([ask('/stats'), ask(`/google/stats?range=${range}`)])));
  overviews.set(range, overview);
  return overview;
}

/** The totals that `fetchAdsOverview` last returned for a range; null if there are none. */
export const getCachedStats = (range: string): AdsOverview | null => overviews.get(range) ?? null;
