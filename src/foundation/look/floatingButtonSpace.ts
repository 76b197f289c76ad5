import { createContext, useContext } from 'react';
import { EnclosingModalContext } from '../kit/openModals';
import { FLOATING_BUTTON_SPACE, SCREEN_X } from './tokens';
import { useInsets } from './useInsets';

/**
 * The width that a page's bottom bar leaves free for the floating button. 0 on a tab, which has no such
 * button.
 */
export const FloatingButtonSpace = createContext(FLOATING_BUTTON_SPACE);

export const useFloatingButtonSpace = (): number => useContext(FloatingButtonSpace);

/** The distance of the floating button from the page's lower edge, which is already above the phone's navigation bar. */
export const useFloatingButtonBottom = (): number => Math.max(10 - useInsets().bottom, 0) + 14;

/** The padding of a page's bottom bar, so that its button is beside the floating one and at the same height. */
export function useBottomBarPadding() {
  const room = useFloatingButtonSpace();
  const paddingBottom = useFloatingButtonBottom() - 2;
  return { paddingRight: room + SCREEN_X, ...(room > 0 && { paddingBottom }) };
}

/**
 * The width of the reminder about waiting orders, at the right end of a page's header. 0 while none are
 * waiting.
 */
export const OrderReminderWidth = createContext(0);

/**
 * The right padding of a page's header, which keeps its content clear of the reminder. A modal covers the
 * reminder, so there the normal margin is enough.
 */
export function useHeaderPaddingRight(): number {
  const room = useContext(OrderReminderWidth);
  const { modal } = useContext(EnclosingModalContext);
  return modal ? SCREEN_X : Math.max(SCREEN_X, room);
}
