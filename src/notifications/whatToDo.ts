import type { Effect, Live } from './effects';
import { effectsOfLink, type Link } from './linkMeaning';
import { effectsOfPush, type Push } from './pushMeaning';

/**
 * What something that reached the app from outside means: a push in front, a tap on a notification or a
 * link. What can be done at once comes first. Where the live record decides, the answer ends with loading
 * it, and asked again with that record the function says how it goes on.
 */
export const effectsOf = (arrival: Push | Link, live?: Live): Effect[] =>
  arrival.way === 'link' ? effectsOfLink(arrival, live) : effectsOfPush(arrival, live);
