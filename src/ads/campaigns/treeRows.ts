import type { AdPlatform, PlatformId } from '../adsRecords';
import type { NodeAddress } from '../pilotClient';
import type { AdNode, LiveCampaign } from './liveAds';

export type AdLevel = NodeAddress['level'];

/** The campaign or ad set whose parts are listed. */
export type AdTreeScope = { campaignId: PlatformId; adsetId?: PlatformId; label: string };

/** A campaign, an ad set or an ad as the list shows it. */
export type TreeRow = Omit<AdNode, 'id'> &
  NodeAddress & {
    key: string;
    campaignId: PlatformId;
    /** A campaign's objective, or the names of the campaign and ad set that contain the row. */
    sub: string;
    /** Null if the budget is set on another level. */
    dailyBudget: number | null;
    picture: string;
    link: string;
    /** How many ad sets a campaign has, or how many ads an ad set has. */
    children: number;
  };

/** Turns "OUTCOME_SALES" into "Sales". */
const objectiveLabel = (objective: string): string => {
  const words = objective.replace('OUTCOME_', '').toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1);
};

/** The tree with one campaign, ad set or ad switched on or off. */
export function withAdSwitched(
  tree: readonly LiveCampaign[],
  row: Pick<TreeRow, 'platform' | 'level' | 'id'>,
  on: boolean,
): LiveCampaign[] {
  const switched = <Node extends AdNode>(level: AdLevel, node: Node): Node =>
    level === row.level && node.platform === row.platform && node.id === row.id ? { ...node, on } : node;
  return tree.map((campaign) => ({
    ...switched('campaign', campaign),
    adsets: campaign.adsets.map((adset) => ({
      ...switched('adset', adset),
      ads: adset.ads.map((ad) => switched('ad', ad)),
    })),
  }));
}

/** The rows of one level: first those that are running, then the others, each with the highest cost first. */
export function treeRows(
  tree: readonly LiveCampaign[],
  level: AdLevel,
  platform: AdPlatform | 'all',
  scope: AdTreeScope | null,
): TreeRow[] {
  const rows: TreeRow[] = [];
  const add = (node: AdNode, more: Pick<TreeRow, 'campaignId' | 'sub'> & Partial<TreeRow>): void => {
    const none = { dailyBudget: null, picture: '', link: '', children: 0 };
    rows.push({ ...none, ...node, ...more, level, key: `${level} ${node.platform} ${node.id}` });
  };
  for (const campaign of tree) {
    const { id: campaignId, name, adsets } = campaign;
    if (platform !== 'all' && campaign.platform !== platform) continue;
    if (level === 'campaign') {
      add(campaign, {
        campaignId,
        sub: objectiveLabel(campaign.objective),
        dailyBudget: campaign.dailyBudget,
        children: adsets.length,
      });
      continue;
    }
    if (scope && scope.campaignId !== campaignId) continue;
    for (const adset of adsets) {
      if (level === 'adset') {
        add(adset, {
          campaignId,
          sub: name,
          dailyBudget: adset.dailyBudget,
          picture: adset.ads.find(({ thumb }) => thumb)?.thumb ?? '',
          children: adset.ads.length,
        });
        continue;
      }
      if (scope?.adsetId !== undefined && scope.adsetId !== adset.id) continue;
      for (const ad of adset.ads) {
        add(ad, {
          campaignId,
          adsetId: adset.id,
          sub: `${name} › ${adset.name}`,
          picture: ad.thumb,
          link: ad.link,
        });
      }
    }
  }
  return rows.sort(
    (one, other) =>
      Number(other.delivering) - Number(one.delivering) || other.figures.spend - one.figures.spend,
  );
}

const PARTS = { campaign: 'ad set', adset: 'ad', ad: '' };

/** The row's second line, for example "Sales · 3 ad sets". */
export function treeRowSubtitle({
  sub,
  children,
  level,
}: Pick<TreeRow, 'sub' | 'children' | 'level'>): string {
  return children ? `${sub} · ${children} ${PARTS[level]}${children > 1 ? 's' : ''}` : sub;
}
