const SEEN_MS = 5000;
/** A new banner ignores taps for this long, because they were meant for the page below. */
const IGNORES_TAPS_MS = 600;

const BANNER_STYLE = `
  position: fixed; z-index: 99999; top: 8px; left: 50%; transform: translateX(-50%);
  width: min(94vw, 420px); padding: 12px 16px; border: 0; border-radius: 20px;
  background: #F3F4F6; color: #111827; box-shadow: 0 6px 24px #0005;
  font: 14px/1.35 Manrope_500Medium, sans-serif; text-align: left; cursor: pointer;`;

const shown = new Map<string, HTMLElement>();

export function hideBanner(title: string): void {
  shown.get(title)?.remove();
  shown.delete(title);
}

/**
 * Shows a notification above the page for some seconds, in browsers only. One that `stays` then shrinks to its
 * title until it is pressed, in place of a phone's list of notifications.
 */
export function showBanner(title: string, body: string, onPress: () => void, stays: boolean): void {
  if (typeof document === 'undefined') return;
  const banner = document.createElement('button');
  banner.style.cssText = BANNER_STYLE;
  const heading = document.createElement('strong');
  heading.textContent = title;
  banner.append(heading, document.createElement('br'), body);
  banner.onclick = () => {
    hideBanner(title);
    onPress();
  };
  hideBanner(title);
  shown.set(title, banner);
  banner.style.pointerEvents = 'none';
  setTimeout(() => (banner.style.pointerEvents = ''), IGNORES_TAPS_MS);
  document.body.append(banner);
  setTimeout(() => {
    if (shown.get(title) !== banner) return;
    if (!stays) return hideBanner(title);
    banner.replaceChildren(heading);
    banner.style.cssText += 'width: auto; padding: 4px 10px; font-size: 11px; white-space: nowrap;';
  }, SEEN_MS);
}
