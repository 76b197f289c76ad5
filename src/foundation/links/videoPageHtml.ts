const HTML_ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};
const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (sign) => HTML_ENTITIES[sign]!);

type VideoOptions = {
  /** Crops the video so that it fills the page. Otherwise the whole picture is visible. */
  fills?: boolean;
  controls?: boolean;
  muted?: boolean;
  loops?: boolean;
  /** The picture shown until the video has loaded. */
  poster?: string;
};

/** The HTML of a page for WebPage that plays a video as soon as it opens. */
export function videoPageHtml(
  url: string,
  { fills, controls, muted, loops, poster }: VideoOptions = {},
): string {
  const attributes = [
    `src="${escapeHtml(url)}"`,
    'autoplay playsinline',
    controls && 'controls',
    muted && 'muted',
    loops && 'loop',
    poster && `poster="${escapeHtml(poster)}"`,
  ];
  const objectFit = fills ? 'cover' : 'contain';
  return `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1"><style>html, body { height: 100%; margin: 0; overflow: hidden; background: #000 } video { width: 100%; height: 100%; object-fit: ${objectFit} }</style><video ${attributes.filter(Boolean).join(' ')}></video>`;
}
