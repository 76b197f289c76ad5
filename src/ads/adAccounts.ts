import { JSON_API_URL } from '../foundation/config';
import { recordOrEmpty, recordsOrEmpty, type Row } from '../foundation/records/rows';
import { describeError } from '../foundation/requests/failures';
import { readResponseText, requestWithoutNetStatus } from '../foundation/requests/transport';
import { authHeaders } from '../foundation/session/token';
import { num, pickNumbers } from '../foundation/texts/numbers';
import { pickTexts, textOf } from '../foundation/texts/text';
import { adsFetch } from './adsService';

// Older operations of the ads service, from before its chat: accounts, campaigns and autopilot. No page calls
// them.

const textOrNull = (value: unknown): string | null => textOf(value) || null;
const ask = async (path: string, body?: object, method?: string): Promise<Row> =>
  (await adsFetch<Row>(path, { body, method, isLenient: true })) as Row;

export async function getMetaAdsStatus() {
  try {
    const reply = await ask('/status');
    const accounts = recordsOrEmpty(reply.accounts);
    const account =
      accounts.find(({ account_id }) => account_id === reply.selected_account) ?? accounts[0] ?? {};
    const balance = recordOrEmpty(reply.balance);
    const connected = Boolean(reply.connected);
    return {
      connected,
      canOAuth: Boolean(reply.can_oauth),
      selectedAccount: textOrNull(reply.selected_account),
      accountName: textOrNull(account.name || account.business_name),
      currency: textOf(balance.currency || account.currency, 'INR'),
      balance: num(balance.balance_amount),
      spent: num(balance.spent_amount),
      spendCap: num(balance.cap_amount),
      error: connected ? null : textOrNull(reply.message),
    };
  } catch (error) {
    return { connected: false, error: describeError(error, 'Could not fetch Meta Ads status') };
  }
}

export async function getGoogleAdsStatus() {
  try {
    const reply = await ask('/google/status');
    const account = recordOrEmpty(reply.account);
    return {
      connected: Boolean(reply.connected),
      configured: Boolean(reply.configured),
      hasDeveloperToken: Boolean(reply.hasDeveloperToken),
      customerId: textOf(reply.customerId),
      accountName: textOrNull(account.name),
      currency: textOf(account.currency, 'INR'),
      error: textOrNull(reply.error),
    };
  } catch (error) {
    const none = { connected: false, configured: false, hasDeveloperToken: false, customerId: '' };
    return { ...none, error: describeError(error, 'Could not fetch Google Ads status') };
  }
}

/**
 * The Instagram API is not part of the ads service. The HTTP status is ignored, because the reply tells
 * whether it worked.
 */
const askInstagram = async (path: string, method: string, timeoutMs: number): Promise<Row> =>
  requestWithoutNetStatus(
    `${JSON_API_URL}/instagram${path}`,
    { method, headers: await authHeaders() },
    async (response) => recordOrEmpty(JSON.parse(await readResponseText(response))),
    timeoutMs,
  );

export async function getInstagramStatus() {
  try {
    const reply = await askInstagram('/status', 'GET', 6_000);
    if (!reply.success) return { connected: false, error: textOf(reply.error, 'Instagram not connected') };
    const profile = recordOrEmpty(reply.profile);
    return {
      connected: Boolean(reply.connected),
      username: textOrNull(profile.username),
      name: textOrNull(profile.name),
      profilePicture: textOrNull(profile.profile_picture_url),
      followersCount: num(profile.followers_count),
      mediaCount: num(profile.media_count),
    };
  } catch (error) {
    return { connected: false, error: describeError(error, 'Could not fetch Instagram status') };
  }
}

export async function triggerInstagramSweep() {
  try {
    const { success, publishedCount, error } = await askInstagram('/scheduled/sweep', 'POST', 10_000);
    return { success: Boolean(success), publishedCount: num(publishedCount), error: textOrNull(error) };
  } catch (error) {
    return { success: false, publishedCount: 0, error: describeError(error, 'Failed to trigger cron sweep') };
  }
}

type Platform = 'meta' | 'google';

const figuresOf = (row: Row) =>
  pickNumbers(row, 'spend', 'impressions', 'clicks', 'conversions', 'ctr', 'cpc');

function metaCampaign(row: Row) {
  const insights = recordOrEmpty(row.insights);
  const actions = Array.isArray(insights.actions) ? insights.actions.length : 0;
  return {
    id: textOf(row.id),
    name: textOf(row.name, 'Unnamed Campaign'),
    platform: 'meta' as Platform,
    status: textOf(row.status, 'PAUSED'),
    objective: textOf(row.objective, 'OUTCOME_TRAFFIC'),
    // Meta counts in paise.
    ...(row.daily_budget ? { daily_budget: num(row.daily_budget) / 100 } : null),
    ...figuresOf({ ...insights, conversions: insights.conversions ?? actions }),
    created_time: textOrNull(row.created_time),
    updated_time: textOrNull(row.updated_time),
  };
}

function googleCampaign(row: Row) {
  const { daily_budget: budget, budgetMicros: micros } = row;
  return {
    id: textOf(row.id),
    name: textOf(row.name, 'Unnamed Campaign'),
    platform: 'google' as Platform,
    status: textOf(row.status, 'PAUSED'),
    objective: textOf(row.objective, 'SEARCH'),
    ...(budget || micros ? { daily_budget: budget ? num(budget) : num(micros) / 1_000_000 } : null),
    budget_micros: num(micros),
    ...figuresOf(row),
  };
}

type AdCampaign = ReturnType<typeof metaCampaign> | ReturnType<typeof googleCampaign>;

const campaigns = new Map<string, AdCampaign[]>();

/** Reads the campaigns of both platforms. If one of them fails, only its campaigns are missing. */
export async function fetchCampaigns(
  platform: Platform | 'all' = 'all',
  range = 'last_30d',
): Promise<AdCampaign[]> {
  const list: AdCampaign[] = [];
  const read = async (of: Platform, path: string, rowOf: (row: Row) => AdCampaign, name: string) => {
    if (platform !== 'all' && platform !== of) return;
    try {
      list.push(...recordsOrEmpty((await ask(path)).campaigns).map(rowOf));
    } catch (error) {
      console.warn(`[AdsService] ${name} campaigns fetch error:`, error);
    }
  };
  await Promise.all([
    read('meta', `/campaigns?date_preset=${range}`, metaCampaign, 'Meta'),
    read('google', `/google/campaigns?preset=${range}`, googleCampaign, 'Google'),
  ]);
  campaigns.set(`${platform}_${range}`, list);
  return list;
}

export const getCachedCampaigns = (platform: string, range: string): AdCampaign[] | null =>
  campaigns.get(`${platform}_${range}`) ?? null;

type Result = { success: boolean; message: string };

const resultOf = ({ success, error }: Row, done: string): Result =>
  success === false ? { success: false, message: textOf(error) } : { success: true, message: done };

const isOn = (status: string): boolean => status === 'ACTIVE' || status === 'ENABLED';

/**
 * Switches a campaign on if `status` is "ACTIVE" or "ENABLED", and pauses it otherwise. Throws if the request
 * fails, because the campaign may still be spending money.
 */
export async function toggleCampaignStatus(id: string, platform: string, status: string): Promise<Result> {
  if (platform === 'meta') {
    const wanted = isOn(status) ? 'ACTIVE' : 'PAUSED';
    return resultOf(await ask('/update-campaign', { campaign_id: id, status: wanted }), 'Campaign updated');
  }
  const wanted = isOn(status) ? 'ENABLED' : 'PAUSED';
  return resultOf(
    await ask(`/google/campaigns/${encodeURIComponent(id)}/status`, { status: wanted }),
    'Campaign status updated',
  );
}

/** Sets a campaign's daily budget in rupees. Throws if the request fails. */
export const updateCampaignBudget = async (id: string, platform: string, daily: number): Promise<Result> =>
  resultOf(
    platform === 'meta'
      ? await ask('/update-campaign', { campaign_id: id, daily_budget: daily * 100 })
      : await ask(`/google/campaigns/${encodeURIComponent(id)}/budget`, { daily_budget: daily }),
    'Budget updated',
  );

/** Reads the list called `name` from a reply; empty if the request fails. */
async function listFrom<T>(path: string, name: string, rowOf: (row: Row, nth: number) => T): Promise<T[]> {
  try {
    return recordsOrEmpty((await ask(path))[name]).map(rowOf);
  } catch (error) {
    console.warn(`[AdsService] ${path} error:`, error);
    return [];
  }
}

export const fetchAdEvents = (limit = 40) =>
  listFrom(`/events?limit=${limit}`, 'events', (row) => ({
    id: num(row.id),
    platform: textOf(row.platform, 'meta'),
    event_type: textOf(row.event_type, 'lead'),
    campaign_name: textOf(row.campaign_name, 'Direct / Organic'),
    customer_name: textOf(row.customer_name, 'Customer'),
    ...pickTexts(row, 'event_id', 'customer_email', 'customer_phone', 'created_at'),
    revenue: num(row.revenue),
    currency: textOf(row.currency, 'INR'),
  }));

const DEFAULT_ADVICE = [
  {
    id: 'rec_1',
    type: 'scale',
    impact: 'high',
    title: 'Performance Max Momentum',
    message:
      'Your Google Performance Max campaign is active. Target high-intent festival keywords for premium Cashews & California Almonds.',
    action_label: 'View Google Ads',
  },
  {
    id: 'rec_2',
    type: 'creative',
    impact: 'medium',
    title: 'WhatsApp Click-to-Chat Ads',
    message:
      'Direct WhatsApp click-to-chat ads have a 3.4x higher conversion rate for corporate dry fruit gift hampers.',
    action_label: 'Explore Formats',
  },
  {
    id: 'rec_3',
    type: 'info',
    impact: 'low',
    title: 'ROAS Optimization Tracking',
    message:
      'Server-side Conversions API (CAPI) and Google Enhanced Conversions are recording live purchase values.',
    action_label: 'View Events',
  },
];

export async function fetchAdRecommendations() {
  const advice = await listFrom('/recommendations', 'recommendations', (row, nth) => ({
    id: textOf(row.id, String(nth)),
    type: textOf(row.type, 'info'),
    impact: textOf(row.impact, 'medium'),
    title: textOf(row.title, 'Growth Opportunity'),
    message: textOf(row.message || row.description),
    action_label: textOf(row.action_label, 'View Campaign'),
    campaign_id: textOrNull(row.campaign_id),
  }));
  return advice.length > 0 ? advice : DEFAULT_ADVICE;
}

const AUTOPILOT_OFF = {
  enabled: false,
  dailyCap: 300,
  monthlyCap: 10_000,
  maxCampaigns: 5,
  autoLaunch: false,
  cronEnabled: false,
  objective: 'OUTCOME_LEADS',
};

export async function getAutopilotConfig() {
  try {
    const { success, config, spend, spend_error: spendError } = await ask('/autopilot/config');
    if (success) return { config: config ?? null, spend: spend ?? null, spendError: spendError ?? null };
  } catch (error) {
    console.warn('[AdsService] getAutopilotConfig error:', error);
  }
  return { config: AUTOPILOT_OFF, spend: null, spendError: 'Could not connect to Autopilot service.' };
}

export const saveAutopilotConfig = (settings: object): Promise<Row> =>
  ask('/autopilot/config', settings).catch((error: unknown) => ({
    success: false,
    error: describeError(error, 'Failed to update Autopilot config'),
  }));

export const getAutopilotSuggestions = (limit = 6): Promise<Row[]> =>
  listFrom(`/autopilot/suggestions?limit=${limit}`, 'products', (row) => row);

export async function runAutopilotCycleNow() {
  try {
    const { success, report } = await ask('/autopilot/run', undefined, 'POST');
    const otherwise = success ? 'Autopilot cycle completed.' : 'Cycle did not run.';
    return { success: Boolean(success), report, message: textOf(recordOrEmpty(report).reason, otherwise) };
  } catch (error) {
    return { success: false, message: describeError(error, 'Failed to trigger Autopilot cycle.') };
  }
}

export const getAutopilotCampaigns = () =>
  listFrom('/autopilot/campaigns', 'campaigns', (row) => ({
    id: textOf(row.id),
    name: textOf(row.name, 'Autopilot Campaign'),
    platform: textOf(row.platform, 'meta'),
    status: textOf(row.status, 'PAUSED'),
    objective: textOf(row.objective, 'OUTCOME_LEADS'),
    ...(row.daily_budget === undefined ? null : { daily_budget: num(row.daily_budget) }),
    ...figuresOf(row),
  }));

export const getAutopilotHistory = (limit = 30): Promise<Row[]> =>
  listFrom(`/autopilot/log?limit=${limit}`, 'log', (row) => row);

export async function proposeProductAd(productId: number, dailyBudget: number, tone = 'festive_premium') {
  try {
    const wanted = { product_id: productId, daily_budget: dailyBudget, tone };
    const reply = await ask('/autopilot/propose', wanted);
    return {
      success: Boolean(reply.success),
      approvalId: reply.approval_id ?? null,
      created: Boolean(reply.created),
      message: textOf(reply.message, 'Sent for your approval.'),
    };
  } catch (error) {
    return { success: false, message: describeError(error, 'Could not prepare the ad.') };
  }
}
