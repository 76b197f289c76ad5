import { useSyncExternalStore } from 'react';
import { dayInIndia } from '../texts/time';
import { startPolling } from './usePolling';

const CHECK_MS = 60_000;

const subscribe = (onChange: () => void): (() => void) => startPolling(onChange, CHECK_MS);
const today = (): string => dayInIndia();

/**
 * Today's date in India, as YYYY-MM-DD. A page that is left open overnight is rendered again when the day changes. Pass
 * the date as an argument to the functions that need it: React Compiler does not call a function again whose arguments
 * are the same.
 */
export const useToday = (): string => useSyncExternalStore(subscribe, today);
