import { resolveMediaUrl } from '../../foundation/links/mediaUrl';
import { num, pickNumbers } from '../../foundation/texts/numbers';
import { isTruthyFlag, recordOrEmpty, recordsOrEmpty, type Row } from '../../foundation/records/rows';
import { pickTexts, textOf } from '../../foundation/texts/text';
import { requireReplyPart, textList } from '../adsRecords';

/** A campaign that the AI has planned. */
export type AdsDraft = ReturnType<typeof parseAdsDraft>;

export type PlannedAd = ReturnType<typeof plannedAdOf>;

export type PlannedSearch = NonNullable<AdsDraft['spec']['google']>;

const KINDS = ['post', 'video', 'photo'] as const;
const STATUSES = ['draft', 'publishing', 'published', 'failed', 'discarded'] as const;

const plannedAdOf = (ad: Row) => ({
  ...pickTexts(ad, 'key', 'productName', 'link', 'text', 'headline'),
  /** "post" is a post or reel of the shop's account. */
  kind: KINDS.find((kind) => kind === ad.kind) ?? 'photo',
  image: resolveMediaUrl(ad.image),
  /** Whether the ad shows a video. `image` is then its preview picture. */
  isVideo: isTruthyFlag(ad.video),
  videoUrl: resolveMediaUrl(ad.videoUrl),
});

export function parseAdsDraft(row: Row) {
  const spec = recordOrEmpty(row.spec);
  const google = recordOrEmpty(spec.google);
  return {
    id: textOf(row.id),
    status: STATUSES.find((status) => status === row.status) ?? 'draft',
    /** Why publishing failed; empty if it did not. */
    error: textOf(recordOrEmpty(row.result).error),
    spec: {
      name: textOf(spec.name),
      isForAwareness: spec.goal === 'awareness',
      /** For Meta only, in rupees. */
      dailyBudget: num(spec.dailyBudget),
      ...pickNumbers(spec, 'ageMin', 'ageMax'),
      /** Names of the places where the ads are shown. */
      places: recordsOrEmpty(spec.places).map(({ name }) => textOf(name)),
      ads: recordsOrEmpty(spec.ads).map(plannedAdOf),
      google: spec.google
        ? {
            enabled: isTruthyFlag(google.enabled),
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

/** Reads a reply that contains a single plan. */
export const parseDraftReply = (reply: Row): AdsDraft =>
  parseAdsDraft(recordOrEmpty(requireReplyPart(reply, 'draft')));
