import { Alert, type AlertButton } from 'react-native';
import { haptics } from '../../platform/haptics';

export type AlertType = 'info' | 'success' | 'warning' | 'danger';

export type AlertState = {
  visible: boolean;
  type: AlertType;
  title: string;
  message: string;
  buttons: AlertButton[];
};

export type ToastType = 'success' | 'error' | 'info';
export type ToastState = { visible: boolean; type: ToastType; message: string };

type Listener<State> = (state: State) => void;

export const TOAST_MS = 2800;

/** One state with one listener, who hears the present state at once and then each change. */
function slot<State>(state: State) {
  let listener: Listener<State> | null = null;
  return {
    get: (): State => state,
    set(next: State): void {
      state = next;
      listener?.(state);
    },
    subscribe(next: Listener<State>): () => void {
      listener = next;
      next(state);
      return () => {
        if (listener === next) listener = null;
      };
    },
  };
}

const alert = slot<AlertState>({ visible: false, type: 'info', title: '', message: '', buttons: [] });
const toast = slot<ToastState>({ visible: false, type: 'success', message: '' });

const SUCCESS = /success|saved|complete|created|up to date/;

/** The kind of an alert, read from its buttons and words: it decides icon, colours and vibration. */
export function alertTypeOf(title = '', message = '', buttons: AlertButton[] = []): AlertType {
  const heading = title.toLowerCase();
  if (buttons.some(({ style }) => style === 'destructive')) return 'danger';
  if (/delete|remove|error|failed/.test(heading) || message.toLowerCase().includes('failed')) return 'danger';
  if (SUCCESS.test(heading)) return /\bnot\b/.test(heading) ? 'danger' : 'success';
  if (/warning|required|validation|invalid|permission/.test(heading)) return 'warning';
  return 'info';
}

const FEEDBACK = { danger: 'warning', success: 'success', warning: 'light', info: 'light' } as const;

export const subscribeAlert = alert.subscribe;
export const subscribeToast = toast.subscribe;

/** Shows an alert in place of whatever alert is on screen. */
export function showInAppAlert(
  title?: string | null,
  message?: string | null,
  buttons?: AlertButton[],
): void {
  const type = alertTypeOf(title ?? '', message ?? '', buttons);
  haptics[FEEDBACK[type]]();
  alert.set({
    visible: true,
    type,
    title: title ?? '',
    message: message ?? '',
    buttons: buttons?.length ? buttons : [{ text: 'OK', style: 'default', onPress: closeInAppAlert }],
  });
}

/** Tells one thing more under a title: what nobody has closed yet stays above it. */
export function addToInAppAlert(title: string, line: string): void {
  const shown = alert.get();
  showInAppAlert(title, shown.visible && shown.title === title ? `${shown.message}\n\n${line}` : line);
}

export function closeInAppAlert(): void {
  alert.set({ ...alert.get(), visible: false });
}

/** Shows a toast. Each hides whatever toast stands when its own time is up. */
export function showInAppToast(type: ToastType, message: string): void {
  toast.set({ visible: true, type, message });
  setTimeout(() => toast.set({ ...toast.get(), visible: false }), TOAST_MS);
}

/** From here on the platform's own alert call, `Alert.alert(title, message, buttons)`, shows the app's card. */
export function installGlobalAlertInterceptor(): void {
  Alert.alert = (title, message, buttons) => showInAppAlert(title, message, buttons);
}
