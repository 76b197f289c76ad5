import { createContext } from 'react';
import { listenerSet } from '../turns/listenerSet';

/**
 * The phone's copies from which a part of the app may have its data, by their files. Whoever catches an error of
 * that part sets them aside: what broke it would be read again at every start.
 */
export const CopiesRead = createContext<Set<string> | null>(null);

/** A part of the app could not be drawn. Whoever keeps copies of another kind gives up what it may have been drawn from. */
export const onNotDrawn = listenerSet<[]>();
