const listeners = new Set<() => boolean>();

export const backButton = {
  subscribe(listener: () => boolean): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};

/** Acts like the phone's back button. Returns false if no listener handles the press: a phone would close the app. */
export const pressBack = (): boolean => [...listeners].toReversed().some((listener) => listener());

const modalIsOpen = (): boolean => document.querySelector('[aria-modal="true"]') !== null;

/**
 * State of the app's own entry in the browser's history. The browser's Back button leads to the entry below it.
 */
const IN_APP = 'in app';

/**
 * Adds the app's history entry at a tap or key press, because browsers skip entries that were added without one. The
 * time-out lets the handlers of the tap run first.
 */
function addHistoryEntry(): void {
  if (history.state === IN_APP) return;
  setTimeout(() => history.state !== IN_APP && history.pushState(IN_APP, ''));
}

function onBrowserBack(): void {
  if (history.state === IN_APP) return;
  const closing = modalIsOpen();
  // An open modal closes itself on this key, as on a phone's back button.
  if (closing) document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }));
  if (closing || pressBack()) history.forward();
  else history.back();
}

if (globalThis.document) {
  // Escape is a back button, too.
  document.addEventListener('keyup', ({ key }) => {
    if (key === 'Escape' && !modalIsOpen()) pressBack();
  });
  document.addEventListener('click', addHistoryEntry, true);
  document.addEventListener('keydown', addHistoryEntry, true);
  window.addEventListener('popstate', onBrowserBack);
}
