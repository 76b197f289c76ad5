import type { PrintedLabel } from './tsplReader';

/** From here on there is room for a counter beside a phone's or tablet's screen. */
const ROOM = 1100;
const KEPT = 5;
const PIXELS_PER_MM = 3;

function openCounter(): HTMLElement {
  const counter = document.createElement('section');
  counter.id = 'counter';
  counter.ariaLabel = 'Printed labels';
  counter.style.cssText =
    'position:fixed;right:16px;bottom:16px;z-index:9999;display:flex;flex-direction:column;align-items:flex-end;gap:10px;pointer-events:none';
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
