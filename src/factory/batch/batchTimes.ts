import { readServerTime } from '../../foundation/texts/time';
import { colors } from '../../foundation/look/tokens';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';
import { clock } from '../../platform/clock';

const DEFAULT_MINS = 120;
/** For this long after its estimated time a batch counts as ready, and then as overdue. */
const READY_FOR_MINS = 15;

const badgeColors = (badgeColor: string, badgeBg: string, badgeBorder: string, textColor: string) => ({
  badgeColor,
  badgeBg,
  badgeBorder,
  textColor,
});

const LOOKS = {
  cooking_early: badgeColors(colors.primary, colors.primaryPale, colors.primaryLine, colors.primaryStrong),
  finishing_soon: badgeColors(colors.warning, colors.warningPale, colors.warningLine, colors.warningStrong),
  ready_to_complete: badgeColors(colors.go, colors.goPale, colors.goLine, colors.goStrong),
  overdue: badgeColors(colors.danger, colors.dangerPale, colors.dangerLine, colors.dangerStrong),
};

const ESTIMATE = /\[EST:(\d+)m\]\s*/i;

/** Puts the cooking time in front of a batch's notes, because some batches have it nowhere else. */
export const withEstimate = (notes: string, minutes: number): string =>
  `[EST:${minutes}m] ${notes.trim()}`.trim();

/** The notes without the cooking time in front. */
export const withoutEstimate = (notes: string): string => notes.replace(ESTIMATE, '').trim();

/** Replaces the notes but keeps the cooking time that was in front of the old ones. */
export function replaceNotes(before: string, notes: string): string {
  const minutes = ESTIMATE.exec(before)?.[1];
  return minutes ? withEstimate(notes, Number(minutes)) : notes.trim();
}

export const getBatchEstMins = ({ cook_mins, preparation_time_mins, notes }: FactoryBatch): number =>
  [cook_mins, preparation_time_mins, Number(ESTIMATE.exec(notes)?.[1])].find((mins) => Number(mins) > 0) ??
  DEFAULT_MINS;

const secondsSince = (moment: Date | null, now = clock.now()): number =>
  moment ? Math.max(0, Math.floor((now - moment.getTime()) / 1000)) : 0;

/** How long a batch has been cooking, counted from its start or else from when it was accepted; 0 before that. */
export function getBatchElapsed(
  { preparing_at, accepted_at }: FactoryBatch,
  now?: number,
): { elapsedMins: number; elapsedSecs: number } {
  const elapsedSecs = secondsSince(readServerTime(preparing_at) ?? readServerTime(accepted_at), now);
  return { elapsedMins: Math.floor(elapsedSecs / 60), elapsedSecs };
}

/** How many minutes a batch has been waiting since a time given by the server. */
export const getQueuedWaitingMins = (since: string | null, now?: number): number =>
  Math.floor(secondsSince(readServerTime(since), now) / 60);

const minMinsToComplete = (estMins: number): number =>
  estMins <= 10 ? Math.max(3, estMins - 2) : Math.max(5, Math.floor(estMins * 0.75));

/** Compares how long a batch has been cooking with its estimated time. */
export function getBatchTimeStatus(batch: FactoryBatch, now?: number) {
  const estMins = getBatchEstMins(batch);
  const { elapsedMins, elapsedSecs } = getBatchElapsed(batch, now);
  const minAllowedMins = minMinsToComplete(estMins);
  const remainingMins = Math.max(0, estMins - elapsedMins);
  const times = `${elapsedMins}m / ${estMins}m (${remainingMins}m left)`;
  const [state, statusLabel]: [keyof typeof LOOKS, string] =
    elapsedMins < minAllowedMins
      ? ['cooking_early', `Cooking: ${times}`]
      : elapsedMins < estMins
        ? ['finishing_soon', `Finishing: ${times}`]
        : elapsedMins <= estMins + READY_FOR_MINS
          ? ['ready_to_complete', `Ready to Weigh: ${elapsedMins}m (Target: ${estMins}m)`]
          : ['overdue', `Overdue: ${elapsedMins}m (+${elapsedMins - estMins}m)`];
  return {
    state,
    elapsedMins,
    elapsedSecs,
    estMins,
    /** Minutes until the estimated time is reached. */
    remainingMins,
    /** Elapsed time in percent of the estimate, at most 200. */
    progressPct: Math.min(200, Math.round((elapsedMins / estMins) * 100)),
    ...LOOKS[state],
    statusLabel,
    canStaffComplete: elapsedMins >= minAllowedMins,
    /** The earliest minute at which the factory's staff may complete the batch. */
    minAllowedMins,
  };
}
