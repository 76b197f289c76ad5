import { createContext } from 'react';

/** The time by which the board's cards count minutes. Only what shows them is drawn again when it moves. */
export const BoardClock = createContext(0);
