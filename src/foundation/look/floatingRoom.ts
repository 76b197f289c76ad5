import { createContext, useContext } from 'react';
import { ModalAround } from '../kit/openModals';
import { FLOATING_ROOM, SCREEN_X } from './tokens';
import { useInsets } from './useInsets';

/** What the floating button takes beside a page's lowest bar: nothing on a tab, which has no such button. */
export const FloatingRoom = createContext(FLOATING_ROOM);

export const useFloatingRoom = (): number => useContext(FloatingRoom);

/** How far the floating button stands above a page's lower edge. The phone's own bar is kept clear below it already. */
export const useFloatingY = (): number => Math.max(10 - useInsets().bottom, 0) + 14;

/** For a page's lowest bar: its big button stands beside the floating one, and as high. */
export function useFootRoom() {
  const room = useFloatingRoom();
  const paddingBottom = useFloatingY() - 2;
  return { paddingRight: room + SCREEN_X, ...(room > 0 && { paddingBottom }) };
}

/** What the reminder of waiting orders takes at the right end of a page's head; nothing while none wait. */
export const ReminderRoom = createContext(0);

/** How far a page's head keeps its content from the right edge. What opens over the page covers the reminder, too. */
export function useHeadMargin(): number {
  const room = useContext(ReminderRoom);
  const { modal } = useContext(ModalAround);
  return modal ? SCREEN_X : Math.max(SCREEN_X, room);
}
