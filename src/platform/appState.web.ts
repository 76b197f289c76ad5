const listeners = new Set<(inFront: boolean) => void>();
let inFront = globalThis.document?.visibilityState !== 'hidden';

export const appState = {
  isInFront: (): boolean => inFront,

  subscribe(listener: (inFront: boolean) => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

/** Moves the app to the background or the foreground, as the phone's app switcher would. Tests call it too. */
export function setInForeground(next: boolean): void {
  inFront = next;
  for (const listener of [...listeners]) listener(next);
}

globalThis.document?.addEventListener('visibilitychange', () =>
  setInForeground(document.visibilityState !== 'hidden'),
);
