import type { CurrentRecord, Effect } from './effects';
import { type DeepLink, effectsOfLink } from './linkMeaning';
import { effectsOfPush, type Push } from './pushMeaning';

/**
 * The effects of a push in the foreground, a tap on a notification or a link. Those that need no data come first.
 * If the rest depends on a record, the last effect loads it; call this again with that record to get the rest.
 */
export const effectsOfArrival = (arrival: Push | DeepLink, live?: CurrentRecord): Effect[] =>
  arrival.way === 'link' ? effectsOfLink(arrival, live) : effectsOfPush(arrival, live);
