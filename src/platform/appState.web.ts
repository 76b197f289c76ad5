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

/** Sends the app to the back or fetches it to the front, as the phone's own switcher would. */
export function putInFront(next: boolean): void {
  inFront = next;
  for (const listener of [...listeners]) listener(next);
}

globalThis.document?.addEventListener('visibilitychange', () =>
  putInFront(document.visibilityState !== 'hidden'),
);
