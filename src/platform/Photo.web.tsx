import type { PhotoProps } from './Photo';

const FILL = { position: 'absolute', inset: 0, width: '100%', height: '100%' } as const;

/** Pixels in a millisecond from which on nobody looks at single pictures. */
const FAST = 1.5;
const CALM_AFTER_MS = 100;

let last = { top: 0, at: 0 };
let fastUntil = 0;
globalThis.document?.addEventListener(
  'scroll',
  ({ target, timeStamp: at }) => {
    const { scrollTop: top = 0 } = target as Element;
    if (Math.abs(top - last.top) > FAST * (at - last.at)) fastUntil = at + CALM_AFTER_MS;
    last = { top, at };
  },
  { capture: true },
);
const isFast = (): boolean => performance.now() < fastUntil;

/** What to fetch once the page has calmed down. */
const waiting = new Map<HTMLImageElement, string>();

function fetchNext(): void {
  const [next] = isFast() ? [] : waiting;
  if (next) {
    const [img, url] = next;
    img.src = url;
    img.hidden = false;
    waiting.delete(img);
  }
  if (waiting.size) requestAnimationFrame(fetchNext);
}

const fetching = (url: string) => (img: HTMLImageElement) => {
  if (isFast()) {
    if (!waiting.size) requestAnimationFrame(fetchNext);
    waiting.set(img, url);
    // A browser frames a picture that has no address.
    img.hidden = true;
  } else img.src = url;
  return () => void waiting.delete(img);
};

/**
 * The browser keeps pictures by itself. Fetching one holds its page up for longer than drawing the card around it,
 * so those that fly past in a long list are left out.
 */
export const Photo = ({ url, label = '', whole, first, onLoad, onError }: PhotoProps) => (
  <img
    key={url}
    ref={fetching(url)}
    alt={label}
    decoding="async"
    fetchPriority={first ? 'high' : 'auto'}
    onLoad={({ currentTarget }) =>
      onLoad?.({ width: currentTarget.naturalWidth, height: currentTarget.naturalHeight })
    }
    onError={onError}
    style={{ ...FILL, objectFit: whole ? 'contain' : 'cover' }}
  />
);
