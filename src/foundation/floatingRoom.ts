import { createContext, useContext } from 'react';
import { FLOATING_ROOM } from './tokens';

/** What the floating button takes beside a page's lowest bar: nothing on a tab, which has no such button. */
export const FloatingRoom = createContext(FLOATING_ROOM);

export const useFloatingRoom = (): number => useContext(FloatingRoom);
