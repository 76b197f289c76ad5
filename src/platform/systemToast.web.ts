const LOOK = `position:fixed;left:50%;bottom:96px;transform:translateX(-50%);z-index:100000;
  width:max-content;max-width:80%;padding:11px 18px;border-radius:22px;background:#1E293B;color:#FFFFFF;
  pointer-events:none;font:500 13.5px/19px Manrope_500Medium,sans-serif;text-align:center`;

let current: HTMLElement | null = null;

/** Shows one toast at a time near the bottom, as Android does. */
export const systemToast = {
  show(text: string, stay: 'short' | 'long' = 'short'): void {
    if (!globalThis.document) return;
    current?.remove();
    const toast = document.createElement('div');
    toast.setAttribute('role', 'status');
    toast.style.cssText = LOOK;
    toast.textContent = text;
    document.body.append(toast);
    current = toast;
    setTimeout(() => toast.remove(), stay === 'long' ? 3500 : 2000);
  },
};
