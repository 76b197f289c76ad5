const SEEN_MS = 5000;
/** Whoever presses sooner means what lies beneath, and presses that. */
const SURPRISE_MS = 600;

const BOX = `
  position: fixed; z-index: 99999; top: 8px; left: 50%; transform: translateX(-50%);
  width: min(94vw, 420px); padding: 12px 16px; border: 0; border-radius: 20px;
  background: #F3F4F6; color: #111827; box-shadow: 0 6px 24px #0005;
  font: 14px/1.35 Manrope_500Medium, sans-serif; text-align: left; cursor: pointer;`;

/** In a browser: shows a notification as a phone does while its app is in front: above everything, for a while or until it is pressed. */
export function showBanner(title: string, body: string, onPress: () => void, stays: boolean): void {
  if (typeof document === 'undefined') return;
  const banner = document.createElement('button');
  banner.style.cssText = BOX;
  const heading = document.createElement('strong');
  heading.textContent = title;
  banner.append(heading, document.createElement('br'), body);
  banner.onclick = () => {
    banner.remove();
    onPress();
  };
  banner.style.pointerEvents = 'none';
  setTimeout(() => (banner.style.pointerEvents = ''), SURPRISE_MS);
  document.body.append(banner);
  if (!stays) setTimeout(() => banner.remove(), SEEN_MS);
}
