import { createContext } from 'react';

/**
 * The phone's copies from which a part of the app may have its data, by their files. Whoever catches an error of
 * that part sets them aside: what broke it would be read again at every start.
 */
export const CopiesRead = createContext<Set<string> | null>(null);
