const SHORT_MS = 2000;
const LOOK =
  'position:fixed;bottom:96px;left:50%;transform:translateX(-50%);z-index:9999;padding:10px 18px;' +
  'border-radius:24px;background:#334155;color:#fff;font:500 13px Manrope_500Medium,sans-serif;white-space:nowrap';

export const systemToast = {
  show(text: string): void {
    const page = globalThis.document;
    if (!page) return;
    const bar = page.createElement('div');
    bar.setAttribute('role', 'status');
    bar.style.cssText = LOOK;
    bar.textContent = text;
    page.body.append(bar);
    setTimeout(() => bar.remove(), SHORT_MS);
  },
};
