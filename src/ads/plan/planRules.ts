import { colors } from '../../foundation/look/tokens';
import type { DraftChange } from '../pilotClient';
import type { AdsDraft, PlannedSearch } from './planRecords';

type Plan = AdsDraft['spec'];

/** What a plan costs in a day, in rupees. */
export const planDailyCost = ({
  ads,
  dailyBudget,
  google,
}: Pick<Plan, 'ads' | 'dailyBudget' | 'google'>): number =>
  (ads.length ? dailyBudget : 0) + (google?.enabled ? google.dailyBudget : 0);

/** Whether a plan only has posts of the shop's account, which run on Instagram alone. */
export const hasOnlyPosts = ({ ads }: Pick<Plan, 'ads'>): boolean => ads.every(({ kind }) => kind === 'post');

/** The headline of a search ad. Google shows up to three texts. */
export const searchHeadline = ({ headlines }: Pick<PlannedSearch, 'headlines'>): string =>
  headlines.slice(0, 3).join(' | ');

/** Whether a plan can still be changed and published. Once it is live, the campaign is changed instead. */
export const isPlanEditable = ({ status }: Pick<AdsDraft, 'status'>): boolean =>
  status === 'draft' || status === 'failed';

export const isDraftChangeApplied = ({ spec }: Pick<AdsDraft, 'spec'>, change: DraftChange): boolean => {
  if ('dailyBudget' in change) return spec.dailyBudget === change.dailyBudget;
  if ('removeAd' in change) return spec.ads.every(({ key }) => key !== change.removeAd);
  return spec.google?.enabled === change.googleEnabled;
};

export const PLAN_STATES: Record<AdsDraft['status'], { text: string; color: string }> = {
  draft: { text: 'Plan · Not Live Yet', color: colors.warning },
  publishing: { text: 'Publishing…', color: colors.primary },
  published: { text: 'Live', color: colors.success },
  failed: { text: 'Not Published', color: colors.danger },
  discarded: { text: 'Discarded', color: colors.textMuted },
};
