import type { PrintedLabel } from './tsplReader';

/** Window width in pixels from which there is room for labels beside the app. */
const WIDE_WINDOW = 1100;
const MAX_LABELS = 5;
const PIXELS_PER_MM = 4.5;

function createLabelTray(): HTMLElement {
  const tray = document.createElement('section');
  tray.id = 'counter';
  tray.ariaLabel = 'Printed labels';
  const place = window.innerWidth < WIDE_WINDOW ? 'top:12px;left:0' : 'bottom:16px';
  tray.style.cssText = `position:fixed;${place};right:16px;z-index:9999;display:flex;flex-direction:column;align-items:center;gap:10px;pointer-events:none`;
  document.body.append(tray);
  return tray;
}

/**
 * Shows a printed label or slip beside the app until it is clicked. Over a small window it disappears by itself.
 */
export function showPrintedLabel({ picture, widthMm, copies }: PrintedLabel): void {
  if (typeof document === 'undefined') return;
  const tray = document.getElementById('counter') ?? createLabelTray();
  const label = document.createElement('img');
  label.src = URL.createObjectURL(new Blob([picture], { type: 'image/svg+xml' }));
  label.alt = copies === 1 ? 'Printed label' : `Printed label, ${copies} times`;
  label.title = `${label.alt}: click to take it away`;
  label.style.cssText = 'display:block;width:100%';
  const paper = document.createElement('div');
  // A long slip scrolls.
  paper.style.cssText = `width:${widthMm * PIXELS_PER_MM}px;max-width:100%;max-height:80vh;overflow:hidden auto;flex-shrink:0;border-radius:4px;box-shadow:${Array.from(
    { length: Math.min(copies, 4) },
    (_, at) =>
      `${at * 3}px ${at * 3}px 0 ${at ? '#fff' : '#cbd5e1'},${at * 3 + 1}px ${at * 3 + 1}px 0 #cbd5e1`,
  ).join(',')},0 8px 24px rgba(15,23,42,.35)`;
  paper.append(label);
  const remove = () => {
    URL.revokeObjectURL(label.src);
    paper.remove();
  };
  if (window.innerWidth >= WIDE_WINDOW) {
    paper.style.pointerEvents = 'auto';
    paper.onclick = remove;
  } else setTimeout(remove, 6000);
  tray.append(paper);
  while (tray.childElementCount > MAX_LABELS) tray.firstElementChild?.remove();
}
