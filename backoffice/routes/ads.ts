import type { Hono } from 'hono';
import {
  type AdFigures,
  adFiguresInRange,
  type AdRow,
  type AdsDesk,
  adsInCampaign,
  type CampaignRow,
  makeAdRow,
  makeAdSetRow,
  makeCampaignRow,
  MIN_DAILY_AD_BUDGET,
  monthAdFigures,
  type ProposalRow,
} from '../ads.ts';
import type { Product } from '../catalogue.ts';
import { FlatReply } from '../flatReply.ts';
import { Refusal, withPermission } from '../refusal.ts';
import type { Env, Paths } from '../server.ts';
import type { Shop } from '../shop.ts';
import { serverTime } from '../time.ts';

const metricsOf = ({ spend, clicks, results }: AdFigures, resultLabel: string): object => ({
  spend,
  clicks,
  results,
  result_label: resultLabel,
  cpr: results ? spend / results : null,
});

const statusOf = (platform: string, on: boolean): string =>
  on ? (platform === 'google' ? 'ENABLED' : 'ACTIVE') : 'PAUSED';

/** The delivery status of a campaign, ad set or ad, which only runs while everything above it is on. */
function deliveryOf(on: boolean, parentsOn: boolean, problem = ''): object {
  const delivering = on && parentsOn && !problem;
  const label = !on ? 'Paused' : problem || (parentsOn ? 'Active' : 'Campaign paused');
  return { delivery_label: label, delivering, blocked: on && !!problem };
}

function campaignNode(campaign: CampaignRow, range?: string): object {
  const { platform, on, resultLabel } = campaign;
  const shared = (row: { id: string; name: string; on: boolean }, ads: AdRow[]): object => ({
    platform,
    id: row.id,
    name: row.name,
    status: statusOf(platform, row.on),
    metrics: metricsOf(adFiguresInRange(ads, range), resultLabel),
  });
  return {
    ...shared(campaign, adsInCampaign(campaign)),
    ...deliveryOf(on, true),
    objective: campaign.objective,
    budget_on: campaign.hasOneBudget ? 'campaign' : 'adset',
    daily_budget: campaign.daily_budget,
    adsets: campaign.adsets.map((adset) => ({
      ...shared(adset, adset.ads),
      ...deliveryOf(adset.on, on),
      daily_budget: adset.daily_budget,
      ads: adset.ads.map((ad) => ({
        ...shared(ad, [ad]),
        ...deliveryOf(ad.on, on && adset.on, ad.rejected),
        thumb: ad.thumb,
        link: ad.link,
      })),
    })),
  };
}

const liveCampaigns = ({ campaigns }: AdsDesk): CampaignRow[] =>
  campaigns.filter(({ isDeleted }) => !isDeleted);

function snapshotOf(desk: AdsDesk, range?: string): object {
  const { spend, results, clicks } = adFiguresInRange(desk.campaigns.flatMap(adsInCampaign), range);
  const leaders = liveCampaigns(desk).flatMap((campaign) =>
    adsInCampaign(campaign).map((ad) => ({ ad, campaign, figures: adFiguresInRange([ad], range) })),
  );
  type Leader = (typeof leaders)[number];
  const row =
    (reason: string) =>
    ({ ad, campaign, figures }: Leader) => ({
      platform: campaign.platform,
      id: ad.id,
      name: ad.name,
      thumb: ad.thumb,
      reason,
      spend: figures.spend,
      results: figures.results,
      result_label: campaign.resultLabel,
    });
  const rejected = liveCampaigns(desk)
    .flatMap(adsInCampaign)
    .filter((ad) => ad.rejected);
  return {
    tree: liveCampaigns(desk).map((campaign) => campaignNode(campaign, range)),
    totals: { spend, results, clicks, live_campaigns: liveCampaigns(desk).filter(({ on }) => on).length },
    alerts: [
      ...rejected.map(({ name, rejected: text }) => ({ severity: 'critical', title: name, text })),
      ...(desk.wallet < 2000
        ? [{ severity: 'warning', title: 'Meta wallet', text: 'The money there lasts for about three days.' }]
        : []),
    ],
    winners: leaders
      .filter(({ figures }) => figures.results > 0)
      .sort(
        (one, other) => one.figures.spend / one.figures.results - other.figures.spend / other.figures.results,
      )
      .slice(0, 8)
      .map(row('Cheapest results for its money')),
    wasters: leaders
      .filter(({ figures }) => figures.spend > 0 && !figures.results)
      .map(row('Spent money and brought nothing yet')),
  };
}

export function requireCampaign(desk: AdsDesk, id: unknown): CampaignRow {
  const campaign = liveCampaigns(desk).find((one) => one.id === String(id));
  if (!campaign) throw new Refusal('This campaign is no longer there.');
  return campaign;
}

export function requireDailyBudget(daily: unknown): number {
  const budget = Number(daily);
  if (!(budget >= MIN_DAILY_AD_BUDGET))
    throw new Refusal(`An ad needs at least ₹${MIN_DAILY_AD_BUDGET} a day.`);
  return budget;
}

type Change = { status?: unknown; daily_budget?: unknown };

function changeAd(row: { on: boolean; daily_budget?: number }, { status, daily_budget }: Change): void {
  if (daily_budget !== undefined) row.daily_budget = requireDailyBudget(daily_budget);
  if (status !== undefined) row.on = status !== 'PAUSED';
}

const updateCampaign: Paths[string] = ({ shop, body }) =>
  changeAd(requireCampaign(shop.ads, body.campaign_id), body);

const deleteCampaign: Paths[string] = ({ shop, body }) => {
  Object.assign(requireCampaign(shop.ads, body.campaign_id), { on: false, isDeleted: true });
};

const pendingProposals = ({ proposals }: AdsDesk): ProposalRow[] =>
  proposals.filter(({ status, expires_at }) => status === 'pending' && expires_at > serverTime(Date.now()));

function requirePendingProposal(desk: AdsDesk, id: unknown): ProposalRow {
  const proposal = pendingProposals(desk).find((one) => one.id === Number(id));
  if (!proposal) throw new Refusal('This proposal is no longer waiting.');
  return proposal;
}

/** Refuses an ad that names a price which its product does not have. */
function checkPrices(text: string, product?: Product): void {
  if (!product) return;
  const real = [
    ...product.grades.map((grade) => grade.price_per_kg),
    ...product.prices.map((one) => one.price),
  ];
  const wrong = [...text.matchAll(/₹\s*([\d,]+)(?=\s*(per|\/)\s*kg)/g)].find(
    ([, price = '']) => !real.includes(Number(price.replace(/,/g, ''))),
  );
  if (wrong) throw new Refusal(`${wrong[0]} is not the price of ${product.name}.`);
}

type Copy = { headline?: string; primaryText?: string };

function publishProposal(
  desk: AdsDesk,
  proposal: ProposalRow,
  edits: { daily_budget?: number; copy?: Copy },
): void {
  const daily = requireDailyBudget(edits.daily_budget ?? proposal.payload.dailyBudget ?? proposal.est_daily);
  const copy = edits.copy ?? (proposal.payload.copy as Copy | undefined);
  checkPrices(`${copy?.headline} ${copy?.primaryText}`, proposal.product);
  if (proposal.campaign) {
    Object.assign(requireCampaign(desk, proposal.campaign), { on: true, daily_budget: daily });
  } else if (proposal.product) {
    const ad = makeAdRow(proposal.product, [], { name: copy?.headline ?? proposal.subject });
    desk.campaigns.unshift(
      makeCampaignRow(proposal.subject, daily, [makeAdSetRow('Pune', 0, [ad])], { isOfAi: true }),
    );
  }
  proposal.status = 'approved';
}

export const ads: Paths = {
  // The owner's home page asks for these two. Meta's spend is a text with a currency sign.
  'GET /whatsapp-engine/ads/stats': ({ shop }) => {
    const { spend, clicks, impressions, results } = monthAdFigures(shop.ads, 'meta');
    const campaigns = liveCampaigns(shop.ads).filter(({ platform }) => platform === 'meta');
    return new FlatReply({
      stats: {
        spent_this_month: `₹${spend.toLocaleString('en-IN', { minimumFractionDigits: 2 })}`,
        total_clicks: clicks,
        total_impressions: impressions,
        total_leads: results,
        active_campaigns: campaigns.filter(({ on }) => on).length,
        total_campaigns: campaigns.length,
      },
    });
  },
  'GET /whatsapp-engine/ads/google/stats': ({ shop, fields }) => {
    const google = shop.ads.campaigns.filter(({ platform }) => platform === 'google');
    const { results, ...stats } = adFiguresInRange(google.flatMap(adsInCampaign), fields.range);
    return new FlatReply({ stats: { ...stats, conversions: results } });
  },

  ...withPermission('page_ads', {
    'GET /whatsapp-engine/ads/autopilot/approvals/count': ({ shop }) =>
      new FlatReply({ pending: pendingProposals(shop.ads).length }),
    'GET /whatsapp-engine/ads/autopilot/approvals': ({ shop }) => {
      const approvals = pendingProposals(shop.ads);
      return new FlatReply({ approvals, pending: approvals.length });
    },
    'POST /whatsapp-engine/ads/autopilot/approvals/:id/approve': ({ shop, fields, body }) => {
      const proposal = requirePendingProposal(shop.ads, fields.id);
      publishProposal(shop.ads, proposal, body);
      return new FlatReply({ message: `${proposal.subject} is live on Meta.` });
    },
    'POST /whatsapp-engine/ads/autopilot/approvals/:id/reject': ({ shop, fields, body }) => {
      Object.assign(requirePendingProposal(shop.ads, fields.id), { status: 'rejected', reason: body.reason });
      return new FlatReply({ message: 'Rejected.' });
    },

    'GET /whatsapp-engine/ads/command': ({ shop, fields }) =>
      new FlatReply(snapshotOf(shop.ads, fields.range)),
    'POST /whatsapp-engine/ads/update-campaign': updateCampaign,
    'POST /whatsapp-engine/ads/google/update-campaign': updateCampaign,
    'DELETE /whatsapp-engine/ads/delete-campaign': deleteCampaign,
    'DELETE /whatsapp-engine/ads/google/delete-campaign': deleteCampaign,
    'POST /whatsapp-engine/ads/command/update': ({ shop, body }) => {
      const adsets = liveCampaigns(shop.ads).flatMap((campaign) => campaign.adsets);
      const rows = body.level === 'ad' ? adsets.flatMap((adset) => adset.ads) : adsets;
      const row = rows.find(({ id }) => id === body.id);
      if (!row) throw new Refusal('This ad is no longer there.');
      changeAd(row, body);
    },
    'GET /whatsapp-engine/ads/command/preview': ({ fields: { ad_id: id, format } }) => {
      if (format === 'FACEBOOK_STORY_MOBILE') throw new Refusal('This ad does not run in Facebook stories.');
      return new FlatReply({ src: `/ads-preview/${id}/${format}` });
    },
  }),
};

/** Replaces Meta's preview page of an ad. */
export function serveAdPreviews(app: Hono<Env>, shop: () => Shop): void {
  app.get('/ads-preview/:id/:format', (c) => {
    const ad = shop()
      .ads.campaigns.flatMap(adsInCampaign)
      .find(({ id }) => id === c.req.param('id'));
    return ad
      ? c.html(
          `<body style="margin:0;font:15px sans-serif"><img src="/media/${ad.thumb}" style="width:100%"><p style="padding:0 12px">${ad.name}<br><small>${c.req.param('format')}</small></p>`,
        )
      : c.notFound();
  });
}
