import type { PhotoProps } from './Photo';

const FILL = { position: 'absolute', inset: 0, width: '100%', height: '100%' } as const;

/** Scrolling speed, in pixels per millisecond, above which no pictures are loaded. */
const FAST_SCROLL = 1.5;
const CALM_AFTER_MS = 100;

let last = { top: 0, at: 0 };
let fastUntil = 0;
globalThis.document?.addEventListener(
  'scroll',
  ({ target, timeStamp: at }) => {
    const { scrollTop: top = 0 } = target as Element;
    if (Math.abs(top - last.top) > FAST_SCROLL * (at - last.at)) fastUntil = at + CALM_AFTER_MS;
    last = { top, at };
  },
  { capture: true },
);
const isScrollingFast = (): boolean => performance.now() < fastUntil;

/** Pictures to load when scrolling has slowed down, with their URLs. */
const waiting = new Map<HTMLImageElement, string>();

function loadNext(): void {
  const [next] = isScrollingFast() ? [] : waiting;
  if (next) {
    const [img, url] = next;
    img.src = url;
    img.hidden = false;
    waiting.delete(img);
  }
  if (waiting.size) requestAnimationFrame(loadNext);
}

const loadUnlessScrolling = (url: string) => (img: HTMLImageElement) => {
  if (isScrollingFast()) {
    if (!waiting.size) requestAnimationFrame(loadNext);
    waiting.set(img, url);
    // Browsers draw a border around an image without a source.
    img.hidden = true;
  } else img.src = url;
  return () => void waiting.delete(img);
};

/**
 * The browser caches pictures itself. Starting to load one takes longer than rendering the card around it, so
 * pictures that only pass by in a fast scroll are not loaded.
 */
export const Photo = ({ url, label = '', whole, first, onLoad, onError }: PhotoProps) => (
  <img
    key={url}
    ref={loadUnlessScrolling(url)}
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
