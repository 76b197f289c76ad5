import { type ReactElement, useEffect, useRef, useState } from 'react';
import { TOAST_MS, type ToastState, type ToastType } from './alertStore';
import { FloatingToast } from './FloatingToast';

/**
 * A toast for a single page:
 *
 *     const [toast, showToast] = usePageToast();
 *     showToast('error', 'Not saved');   // and render {toast} as the page's last child
 */
export function usePageToast(
  durationMs = TOAST_MS,
): [toast: ReactElement, showToast: (type: ToastType, message: string) => void] {
  const [state, setState] = useState<ToastState>({ visible: false, type: 'success', message: '' });
  const hideTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(hideTimer.current), []);

  const showToast = (type: ToastType, message: string) => {
    clearTimeout(hideTimer.current);
    setState({ visible: true, type, message });
    hideTimer.current = setTimeout(() => setState((shown) => ({ ...shown, visible: false })), durationMs);
  };
  return [<FloatingToast key="toast" {...state} />, showToast];
}
