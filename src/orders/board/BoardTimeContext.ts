import { createContext } from 'react';

/**
 * The current time for the waiting times on the board's cards. A context, so that only the parts that show it render
 * again.
 */
export const BoardTimeContext = createContext(0);
