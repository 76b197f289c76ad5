const REFERENCES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};
const escaped = (text: string): string => text.replace(/[&<>"']/g, (sign) => REFERENCES[sign]!);

type Look = {
  /** Fills the page to its edges, where otherwise all of the picture is seen. */
  fills?: boolean;
  controls?: boolean;
  muted?: boolean;
  loops?: boolean;
  /** The picture that stands there until the video does. */
  poster?: string;
};

/** A page for WebPage that plays one video at once. */
export function videoPage(url: string, { fills, controls, muted, loops, poster }: Look = {}): string {
  const attributes = [
    `src="${escaped(url)}"`,
    'autoplay playsinline',
    controls && 'controls',
    muted && 'muted',
    loops && 'loop',
    poster && `poster="${escaped(poster)}"`,
  ];
  const fit = fills ? 'cover' : 'contain';
  return `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1"><style>html, body { height: 100%; margin: 0; overflow: hidden; background: #000 } video { width: 100%; height: 100%; object-fit: ${fit} }</style><video ${attributes.filter(Boolean).join(' ')}></video>`;
}
