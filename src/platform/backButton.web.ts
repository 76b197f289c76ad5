const listeners = new Set<() => boolean>();

export const backButton = {
  subscribe(listener: () => boolean): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

/** Presses the button as a phone's user would; the last to listen is asked first. False: the app would close. */
export const pressBack = (): boolean => [...listeners].toReversed().some((listener) => listener());

// Escape stands in for the button. An open modal closes itself by the same key, as on a phone.
globalThis.document?.addEventListener('keyup', (event) => {
  if (event.key === 'Escape' && !document.querySelector('[aria-modal="true"]')) pressBack();
});
