import { useSyncExternalStore } from 'react';
import { dayInIndia } from '../texts/time';
import { startPolling } from './usePolling';

const LOOK_MS = 60_000;

const follow = (tell: () => void): (() => void) => startPolling(tell, LOOK_MS);
const today = (): string => dayInIndia();

/**
 * The day in India, as YYYY-MM-DD: a page that is left open over night is drawn anew for the next one. Hand it on
 * to what goes by it; a call that takes nothing new is not made again.
 */
export const useToday = (): string => useSyncExternalStore(follow, today);
