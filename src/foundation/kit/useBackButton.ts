import { useEffect, useEffectEvent } from 'react';
import { backButton } from '../../platform/backButton';

/**
 * Who is asked about a press of the phone's back button, in this order. An open modal takes the press
 * before all of them.
 * - inside: what a page has open within itself, such as a conversation
 * - shell: the way back through the pages
 * - page: the page that is left when there is no way back
 */
const TURNS = ['inside', 'shell', 'page'] as const;

type Handler = { turn: (typeof TURNS)[number]; press: () => boolean };

const handlers = new Set<Handler>();
let stop: (() => void) | undefined;

/** Within a turn the one who joined last is asked first. */
const dispatch = (): boolean =>
  TURNS.some((turn) =>
    [...handlers]
      .toReversed()
      .filter((handler) => handler.turn === turn)
      .some(({ press }) => press()),
  );

function listen(handler: Handler): () => void {
  handlers.add(handler);
  stop ??= backButton.subscribe(dispatch);
  return () => {
    handlers.delete(handler);
    if (handlers.size > 0) return;
    stop?.();
    stop = undefined;
  };
}

/** Hears of the phone's back button; `press` answers whether it took the press. */
export function useBackButton(turn: Handler['turn'], press: () => boolean, enabled = true): void {
  const latest = useEffectEvent(press);

  useEffect(() => {
    if (!enabled) return undefined;
    return listen({ turn, press: () => latest() });
  }, [turn, enabled]);
}
