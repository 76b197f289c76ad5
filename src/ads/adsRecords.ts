import { resolveMediaUrl } from '../foundation/mediaUrl';
import { num } from '../foundation/numbers';
import { UnreadableError } from '../foundation/requests/failures';
import { isSet, listIn, numOrNull, parsed, recordIn, type Row } from '../foundation/rows';
import { textOf, textsOf } from '../foundation/text';

export type AdPlatform = 'meta' | 'google';

/** As Meta or Google names a thing; it goes back the way it came. */
export type PlatformId = string | number;

/** A place where ads are shown. Places that were searched for carry more, which goes back with them. */
export type AdsPlace = Row & { name: string };

/** Money is in rupees, and all of it is the running month's. */
export type AdsPilotState = {
  config: {
    /** The most that may be spent in a month; 0 while nobody has set it. */
    monthly: number;
    /** The AI runs ads by itself. */
    on: boolean;
    usingDefaultArea: boolean;
  };
  budget: {
    spent: number;
    remaining: number;
    daysLeft: number;
    /** What may go today, and how it is shared out. */
    daily: number;
    metaDaily: number;
    googleDaily: number;
    metaConnected: boolean;
    googleConnected: boolean;
    /** Of a Meta account that pays in advance. */
    wallet: number | null;
  } | null;
  budgetError: string;
  /** Those that the AI made. */
  campaigns: PilotCampaign[];
  shop: { lat: number; lng: number } | null;
  areas: AdsPlace[];
  funnel: { views: number; clicks: number; siteVisits: number; orders: number; revenue: number };
  /** Of the web store, whoever sent the visitors. */
  totals: { visits: number; carts: number; purchases: number; revenue: number };
  ideas: { id: PlatformId; title: string; detail: string; action: string }[];
};

export type PilotCampaign = {
  id: PlatformId;
  name: string;
  platform: AdPlatform;
  dailyBudget: number;
  isActive: boolean;
};

/** A conversation with the ads AI. */
export type AdsChat = {
  threadId: number;
  threads: { id: number; title: string; messages: number }[];
  /** The oldest first. */
  messages: AdsMessage[];
  /** The plans that its cards name, by their ids. */
  drafts: Record<string, AdsDraft>;
};

export type AdsMessage = {
  id: number;
  isOwners: boolean;
  text: string;
  cards: AdsCard[];
};

export type AdsCard =
  | { type: 'draft'; draftId: string }
  | { type: 'summary' }
  | { type: 'ideas' }
  | { type: 'confirm'; action: string; monthly: number; done: boolean }
  | { type: 'chips'; options: string[] };

/** One step of what the ads AI does. */
export type AdsStep = {
  id: number;
  kind: string;
  tone: string;
  title: string;
  detail: string;
  image: string;
};

/** Work of the ads AI, as far as it has come. */
export type AdsRun = {
  /** Those that are new since the last look. */
  steps: AdsStep[];
  status: 'running' | 'done' | 'failed';
  /** The message and the plan that it ended with; 0 and empty for none. */
  messageId: number;
  draftId: string;
};

/** A campaign that the AI has planned. */
export type AdsDraft = {
  id: string;
  status: 'draft' | 'publishing' | 'published' | 'failed' | 'discarded';
  /** Why it could not be published. */
  error: string;
  spec: {
    name: string;
    isForAwareness: boolean;
    /** Meta's part, in rupees. */
    dailyBudget: number;
    ageMin: number;
    ageMax: number;
    /** By their names. */
    places: string[];
    ads: PlannedAd[];
    google: PlannedSearch | null;
    notes: string[];
  };
};

export type PlannedAd = {
  key: string;
  /** A post or reel of the shop's account, a video or a photo. */
  kind: 'post' | 'video' | 'photo';
  image: string;
  /** The picture is a video's still. */
  isVideo: boolean;
  videoUrl: string;
  productName: string;
  link: string;
  text: string;
  headline: string;
};

export type PlannedSearch = {
  enabled: boolean;
  dailyBudget: number;
  headlines: string[];
  descriptions: string[];
  keywords: string[];
  path: string;
};

/** What the ads AI may make ads of. */
export type AdsLibrary = {
  posts: { id: string; thumb: string; caption: string; productName: string; likes: number }[];
  products: { id: number; name: string; image: string; categories: string[] }[];
};

export type AdFigures = {
  spend: number;
  results: number;
  /** What counts as a result. */
  resultLabel: string;
  /** What one has cost; null where there is none. */
  perResult: number | null;
  clicks: number;
};

export type AdNode = {
  platform: AdPlatform;
  id: PlatformId;
  name: string;
  on: boolean;
  /** How it fares, in the platform's words. */
  delivery: string;
  delivering: boolean;
  blocked: boolean;
  figures: AdFigures;
};
export type LiveAd = AdNode & { thumb: string; link: string };
/** The daily budget is null where the other level holds it. */
export type LiveAdSet = AdNode & { dailyBudget: number | null; ads: LiveAd[] };
export type LiveCampaign = AdNode & { objective: string; dailyBudget: number | null; adsets: LiveAdSet[] };

export type AdLeader = {
  platform: AdPlatform;
  id: PlatformId;
  name: string;
  reason: string;
  thumb: string;
  spend: number;
  results: number;
  resultLabel: string;
};

/** Everything that runs on Meta and Google, with its figures of one span of time. */
export type AdsSnapshot = {
  tree: LiveCampaign[];
  totals: { spend: number; results: number; clicks: number; live: number };
  alerts: { severity: string; title: string; text: string }[];
  winners: AdLeader[];
  wasters: AdLeader[];
};

/** An answer without what it was asked for says nothing: least of all that there is none. */
export function partOf(reply: Row, name: string): unknown {
  if (!reply[name]) throw new UnreadableError(`The ads service sent no ${name}.`);
  return reply[name];
}

const platformOf = ({ platform }: Row): AdPlatform => (platform === 'meta' ? 'meta' : 'google');
const idOf = ({ id }: Row): PlatformId => (typeof id === 'number' ? id : textOf(id));
const textList = (value: unknown): string[] =>
  Array.isArray(value) ? value.map((text) => textOf(text)).filter(Boolean) : [];
const isRunning = ({ status }: Row): boolean => status === 'ACTIVE' || status === 'ENABLED';

export const placesIn = (places: unknown): AdsPlace[] =>
  listIn(places).map((place) => ({ ...place, name: textOf(place.name) }));

export function pilotOf(reply: Row): AdsPilotState {
  const config = recordIn(partOf(reply, 'config'));
  const budget = recordIn(reply.budget);
  const wallet = recordIn(budget.wallet);
  const shop = recordIn(reply.shop);
  const funnel = recordIn(reply.funnel);
  const totals = recordIn(reply.totals);
  return {
    config: {
      monthly: num(config.monthly),
      on: isSet(config.on),
      usingDefaultArea: isSet(config.usingDefaultArea),
    },
    budget: reply.budget
      ? {
          spent: num(budget.spent),
          remaining: num(budget.remaining),
          daysLeft: num(budget.daysLeft),
          daily: num(budget.daily),
          metaDaily: num(budget.metaDaily),
          googleDaily: num(budget.googleDaily),
          metaConnected: isSet(budget.metaConnected),
          googleConnected: isSet(budget.googleConnected),
          wallet: isSet(wallet.isPrepay) ? numOrNull(wallet.balance) : null,
        }
      : null,
    budgetError: textOf(reply.budgetError),
    campaigns: listIn(reply.campaigns)
      .filter(({ status }) => status !== 'REMOVED')
      .map((row) => ({
        id: idOf(row),
        name: textOf(row.name),
        platform: platformOf(row),
        dailyBudget: num(row.daily_budget),
        isActive: isRunning(row),
      })),
    shop: reply.shop ? { lat: num(shop.lat), lng: num(shop.lng) } : null,
    areas: placesIn(reply.areas),
    funnel: {
      views: num(funnel.views),
      clicks: num(funnel.clicks),
      siteVisits: num(funnel.site_visits),
      orders: num(funnel.orders),
      revenue: num(funnel.revenue),
    },
    totals: {
      visits: num(totals.visits),
      carts: num(totals.carts),
      purchases: num(totals.purchases),
      revenue: num(totals.revenue),
    },
    ideas: listIn(reply.ideas).map((row) => ({
      id: idOf(row),
      ...textsOf(row, 'title', 'detail', 'action'),
    })),
  };
}

/** A card that this app does not know shows nothing. */
function cardOf(card: Row): AdsCard[] {
  switch (card.type) {
    case 'draft':
      return [{ type: 'draft', draftId: textOf(card.draftId) }];
    case 'summary':
    case 'ideas':
      return [{ type: card.type }];
    case 'confirm':
      return [
        {
          type: 'confirm',
          action: textOf(card.action),
          monthly: num(card.monthly),
          done: isSet(card.done),
        },
      ];
    case 'chips':
      return [{ type: 'chips', options: textList(card.options) }];
    default:
      return [];
  }
}

export const chatOf = (reply: Row): AdsChat => ({
  threadId: num(reply.threadId),
  threads: listIn(reply.threads).map((row) => ({
    id: num(row.id),
    title: textOf(row.title),
    messages: num(row.messages),
  })),
  messages: listIn(partOf(reply, 'messages'))
    .map((row) => ({
      id: num(row.id),
      isOwners: row.role === 'owner',
      text: textOf(row.text),
      cards: listIn(row.cards).flatMap(cardOf),
    }))
    .filter(({ id }) => id > 0),
  // A back office without any sends an empty list.
  drafts: Object.fromEntries(
    Object.values(reply.drafts ?? {}).map((row) => {
      const draft = adsDraftOf(recordIn(row));
      return [draft.id, draft];
    }),
  ),
});

/** What a run ended with; a text that cannot be read names nothing. */
const summaryOf = (summary: unknown): Row => recordIn(parsed(textOf(summary)));

export function runOf(reply: Row): AdsRun {
  const run = recordIn(reply.run);
  const summary = summaryOf(run.summary);
  return {
    steps: listIn(reply.steps).map((row) => ({
      id: num(row.id),
      ...textsOf(row, 'kind', 'tone', 'title', 'detail'),
      image: resolveMediaUrl(row.image_url),
    })),
    status: run.status === 'running' || run.status === 'failed' ? run.status : 'done',
    messageId: num(summary.messageId),
    draftId: textOf(summary.draftId),
  };
}

const STATUSES = ['draft', 'publishing', 'published', 'failed', 'discarded'] as const;

function adsDraftOf(row: Row): AdsDraft {
  const spec = recordIn(row.spec);
  const google = recordIn(spec.google);
  return {
    id: textOf(row.id),
    status: STATUSES.find((status) => status === row.status) ?? 'draft',
    error: textOf(recordIn(row.result).error),
    spec: {
      name: textOf(spec.name),
      isForAwareness: spec.goal === 'awareness',
      dailyBudget: num(spec.dailyBudget),
      ageMin: num(spec.ageMin),
      ageMax: num(spec.ageMax),
      places: placesIn(spec.places).map(({ name }) => name),
      ads: listIn(spec.ads).map((ad) => ({
        ...textsOf(ad, 'key', 'productName', 'link', 'text', 'headline'),
        kind: ad.kind === 'post' || ad.kind === 'video' ? ad.kind : 'photo',
        image: resolveMediaUrl(ad.image),
        isVideo: isSet(ad.video),
        videoUrl: resolveMediaUrl(ad.videoUrl),
      })),
      google: spec.google
        ? {
            enabled: isSet(google.enabled),
            dailyBudget: num(google.dailyBudget),
            headlines: textList(google.headlines),
            descriptions: textList(google.descriptions),
            keywords: textList(google.keywords),
            path: textOf(google.path1),
          }
        : null,
      notes: textList(spec.notes),
    },
  };
}

/** Of the reply about one plan. */
export const draftIn = (reply: Row): AdsDraft => adsDraftOf(recordIn(partOf(reply, 'draft')));

export const libraryOf = (reply: Row): AdsLibrary => ({
  posts: listIn(partOf(reply, 'posts')).map((row) => ({
    ...textsOf(row, 'id', 'caption', 'productName'),
    thumb: resolveMediaUrl(row.thumb),
    likes: num(row.likes),
  })),
  products: listIn(partOf(reply, 'products')).map((row) => ({
    id: num(row.id),
    name: textOf(row.name),
    image: resolveMediaUrl(row.image),
    categories: textList(row.categories),
  })),
});

const nodeOf = (row: Row): AdNode => {
  const metrics = recordIn(row.metrics);
  return {
    platform: platformOf(row),
    id: idOf(row),
    name: textOf(row.name),
    on: isRunning(row),
    delivery: textOf(row.delivery_label),
    delivering: isSet(row.delivering),
    blocked: isSet(row.blocked),
    figures: {
      spend: num(metrics.spend),
      results: num(metrics.results),
      resultLabel: textOf(metrics.result_label),
      perResult: numOrNull(metrics.cpr),
      clicks: num(metrics.clicks),
    },
  };
};

function campaignOf(row: Row): LiveCampaign {
  const isOnAdSets = row.budget_on === 'adset';
  return {
    ...nodeOf(row),
    objective: textOf(row.objective),
    dailyBudget: row.budget_on === 'campaign' ? num(row.daily_budget) : null,
    adsets: listIn(row.adsets).map((adset) => ({
      ...nodeOf({ platform: row.platform, ...adset }),
      dailyBudget: isOnAdSets ? num(adset.daily_budget) : null,
      ads: listIn(adset.ads).map((ad) => ({
        ...nodeOf({ platform: row.platform, ...ad }),
        thumb: resolveMediaUrl(ad.thumb),
        link: textOf(ad.link),
      })),
    })),
  };
}

const leadersIn = (rows: unknown): AdLeader[] =>
  listIn(rows).map((row) => ({
    platform: platformOf(row),
    id: idOf(row),
    ...textsOf(row, 'name', 'reason'),
    thumb: resolveMediaUrl(row.thumb),
    spend: num(row.spend),
    results: num(row.results),
    resultLabel: textOf(row.result_label),
  }));

export function snapshotOf(reply: Row): AdsSnapshot {
  const totals = recordIn(reply.totals);
  return {
    tree: listIn(partOf(reply, 'tree')).map(campaignOf),
    totals: {
      spend: num(totals.spend),
      results: num(totals.results),
      clicks: num(totals.clicks),
      live: num(totals.live_campaigns),
    },
    alerts: listIn(reply.alerts).map((row) => textsOf(row, 'severity', 'title', 'text')),
    winners: leadersIn(reply.winners),
    wasters: leadersIn(reply.wasters),
  };
}
