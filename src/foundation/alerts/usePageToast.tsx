import { type ReactElement, useEffect, useRef, useState } from 'react';
import { TOAST_MS, type ToastState, type ToastType } from './alertStore';
import { FloatingToast } from './FloatingToast';

/**
 * A toast of a page's own:
 *
 *     const [toast, showToast] = usePageToast();
 *     showToast('error', 'Not saved');   // and draw {toast} as the page's last child
 */
export function usePageToast(
  milliseconds = TOAST_MS,
): [toast: ReactElement, showToast: (type: ToastType, message: string) => void] {
  const [state, setState] = useState<ToastState>({ visible: false, type: 'success', message: '' });
  const hiding = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(hiding.current), []);

  const showToast = (type: ToastType, message: string) => {
    clearTimeout(hiding.current);
    setState({ visible: true, type, message });
    hiding.current = setTimeout(() => setState((shown) => ({ ...shown, visible: false })), milliseconds);
  };
  return [<FloatingToast key="toast" {...state} />, showToast];
}
