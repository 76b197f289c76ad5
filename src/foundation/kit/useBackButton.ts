import { useEffect, useEffectEvent } from 'react';
import { backButton } from '../../platform/backButton';

/**
 * Who handles the phone's back button, in this order. An open modal comes before all of them.
 * - inside: something that is open within a page, such as a conversation
 * - shell: navigation back through the pages
 * - page: the page itself, when there is nothing to go back to
 */
const TURNS = ['inside', 'shell', 'page'] as const;

type Handler = { turn: (typeof TURNS)[number]; press: () => boolean };

const handlers = new Set<Handler>();
let unsubscribe: (() => void) | undefined;

/** Within a group the handler that was added last comes first. */
const dispatch = (): boolean =>
  TURNS.some((turn) =>
    [...handlers]
      .toReversed()
      .filter((handler) => handler.turn === turn)
      .some(({ press }) => press()),
  );

function addHandler(handler: Handler): () => void {
  handlers.add(handler);
  unsubscribe ??= backButton.subscribe(dispatch);
  return () => {
    handlers.delete(handler);
    if (handlers.size > 0) return;
    unsubscribe?.();
    unsubscribe = undefined;
  };
}

/**
 * Handles the phone's back button. `press` returns whether it has done something; if not, the next handler is
 * asked.
 */
export function useBackButton(turn: Handler['turn'], press: () => boolean, enabled = true): void {
  const latestPress = useEffectEvent(press);

  useEffect(() => {
    if (!enabled) return undefined;
    return addHandler({ turn, press: () => latestPress() });
  }, [turn, enabled]);
}
