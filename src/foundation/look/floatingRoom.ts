import { createContext, useContext } from 'react';
import { ModalAround } from '../kit/openModals';
import { FLOATING_ROOM, SCREEN_X } from './tokens';

/** What the floating button takes beside a page's lowest bar: nothing on a tab, which has no such button. */
export const FloatingRoom = createContext(FLOATING_ROOM);

export const useFloatingRoom = (): number => useContext(FloatingRoom);

/** What the reminder of waiting orders takes at the right end of a page's head; nothing while none wait. */
export const ReminderRoom = createContext(0);

/** How far a page's head keeps its content from the right edge. What opens over the page covers the reminder, too. */
export function useHeadMargin(): number {
  const room = useContext(ReminderRoom);
  const { modal } = useContext(ModalAround);
  return modal ? SCREEN_X : Math.max(SCREEN_X, room);
}
