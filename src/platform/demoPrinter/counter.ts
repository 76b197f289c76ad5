import type { PrintedLabel } from './tsplReader';

/** A window this wide has room for a counter. */
const ROOM = 1100;
const KEPT = 5;
const PIXELS_PER_MM = 3;

function openCounter(): HTMLElement {
  const counter = document.createElement('section');
  counter.id = 'counter';
  counter.ariaLabel = 'Printed labels';
  const place = window.innerWidth < ROOM ? 'top:12px;left:0' : 'bottom:16px';
  counter.style.cssText = `position:fixed;${place};right:16px;z-index:9999;display:flex;flex-direction:column;align-items:center;gap:10px;pointer-events:none`;
  document.body.append(counter);
  return counter;
}

/**
 * Lays a label beside the app, as it would lie on the counter; a click takes it away. Over a small window
 * it only passes by.
 */
export function showOnCounter({ picture, widthMm, copies }: PrintedLabel): void {
  if (typeof document === 'undefined') return;
  const counter = document.getElementById('counter') ?? openCounter();
  const label = document.createElement('img');
  label.src = URL.createObjectURL(new Blob([picture], { type: 'image/svg+xml' }));
  label.alt = copies === 1 ? 'Printed label' : `Printed label, ${copies} times`;
  label.title = label.alt;
  label.style.cssText = `width:${widthMm * PIXELS_PER_MM}px;max-height:70vh;border-radius:4px;box-shadow:${Array.from(
    { length: Math.min(copies, 4) },
    (_, at) =>
      `${at * 3}px ${at * 3}px 0 ${at ? '#fff' : '#cbd5e1'},${at * 3 + 1}px ${at * 3 + 1}px 0 #cbd5e1`,
  ).join(',')},0 8px 24px rgba(15,23,42,.35)`;
  const remove = () => {
    URL.revokeObjectURL(label.src);
    label.remove();
  };
  if (window.innerWidth >= ROOM) {
    label.style.pointerEvents = 'auto';
    label.onclick = remove;
  } else setTimeout(remove, 6000);
  counter.append(label);
  while (counter.childElementCount > KEPT) counter.firstElementChild?.remove();
}

const LINE = 24;

/** The same with a slip of the receipt printer, which is only text. */
export function showSlipOnCounter(text: string): void {
  const lines = text.trimEnd().replace(/&/g, '&amp;').replace(/</g, '&lt;').split('\n');
  const rows = lines.map((line, at) => `<text x="20" y="${(at + 2) * LINE}">${line}</text>`).join('');
  const height = (lines.length + 3) * LINE;
  showOnCounter({
    picture: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 ${height}" font-family="monospace" font-size="20" style="white-space:pre"><path fill="#fff" d="M0 0h640v${height}h-640z"/>${rows}</svg>`,
    widthMm: 80,
    heightMm: height / 8,
    copies: 1,
  });
}
