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

const modalIsOpen = (): boolean => document.querySelector('[aria-modal="true"]') !== null;

/** Marks the app's own entry in the browser's history. Its Back button leads to the one below. */
const IN_APP = 'in app';

/** Browsers pass over entries of a page that nobody has used, so this waits for a tap or a key, whose own work goes first. */
function enterHistory(): void {
  if (history.state === IN_APP) return;
  setTimeout(() => history.state !== IN_APP && history.pushState(IN_APP, ''));
}

function leaveEntry(): void {
  if (history.state === IN_APP) return;
  const closing = modalIsOpen();
  // An open modal closes itself by this key, as by a phone's button.
  if (closing) document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }));
  if (closing || pressBack()) history.forward();
  else history.back();
}

if (globalThis.document) {
  // Escape stands in for the button as well.
  document.addEventListener('keyup', ({ key }) => {
    if (key === 'Escape' && !modalIsOpen()) pressBack();
  });
  document.addEventListener('click', enterHistory, true);
  document.addEventListener('keydown', enterHistory, true);
  window.addEventListener('popstate', leaveEntry);
}
