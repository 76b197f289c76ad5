import { Alert, type AlertButton } from 'react-native';
import { haptics } from '../../platform/haptics';
import { createSameUserCheck, isHandlingLateAnswer } from '../session/workOwner';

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

/** A state with a single listener, which is called with the current state at once and then on every change. */
function createSlot<State>(state: State) {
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

const alert = createSlot<AlertState>({ visible: false, type: 'info', title: '', message: '', buttons: [] });
const toast = createSlot<ToastState>({ visible: false, type: 'success', message: '' });

const HAPTIC_FEEDBACK = { danger: 'warning', success: 'success', warning: 'light', info: 'light' } as const;

export const subscribeAlert = alert.subscribe;
export const subscribeToast = toast.subscribe;

/** Called when the question of `askAndWait` on the screen closes. Undefined while there is no such question. */
let onAlertClosed: (() => void) | undefined;

function notifyAlertClosed(): void {
  const callback = onAlertClosed;
  onAlertClosed = undefined;
  // Runs after the handler of the button that closed the alert.
  if (callback) setTimeout(callback);
}

type Texts = [title?: string | null, message?: string | null, buttons?: AlertButton[]];

/** Alerts that wait until the one on screen is closed. */
let waitingAlerts: (() => void)[] = [];

/**
 * Shows an alert in place of the one on screen, or after it if that one is a question of `askAndWait`. The type
 * decides icon, colours and vibration.
 */
function showAlert(type: AlertType, ...texts: Texts): void {
  if (isHandlingLateAnswer()) return;
  if (onAlertClosed) {
    const isAskerHere = createSameUserCheck();
    return void waitingAlerts.push(() => isAskerHere() && showAlert(type, ...texts));
  }
  const [title, message, buttons] = texts;
  haptics[HAPTIC_FEEDBACK[type]]();
  alert.set({
    visible: true,
    type,
    title: title ?? '',
    message: message ?? '',
    buttons: buttons?.length ? buttons : [{ text: 'OK', style: 'default', onPress: closeInAppAlert }],
  });
}

/** Success alert: what the user asked for is done. */
export const showSuccessAlert = (...texts: Texts): void => showAlert('success', ...texts);

/** Error alert: something failed, whether or not the user had started it. */
export const showErrorAlert = (...texts: Texts): void => showAlert('danger', ...texts);

/** Warning: something is missing before the user can go on, such as a field, a permission or a choice. */
export const showWarningAlert = (...texts: Texts): void => showAlert('warning', ...texts);

/** Info alert. With buttons it serves as a menu, in which only a destructive button is red. */
export const showInfoAlert = (...texts: Texts): void => showAlert('info', ...texts);

/** Asks a question with the given buttons. The alert is red if one of them is destructive. */
export const showQuestionAlert = (title: string, message: string | null, buttons: AlertButton[]): void =>
  showAlert(
    buttons.some(({ style }) => style === 'destructive') ? 'danger' : 'info',
    title,
    message,
    buttons,
  );

/** A question with the caption of each answer. Without answers it only explains why nothing can be done. */
export type AwaitedQuestion<Answer extends string> = {
  title: string;
  message: string;
  answers: Partial<Record<Answer, string>>;
  /** The destructive answer, shown in red. */
  destructiveAnswer?: Answer;
  /** Caption of the button that closes the question without an answer. */
  leave?: string;
};

/**
 * Asks a question and resolves with the answer, or with undefined if the question was closed without one. Waits
 * until no other alert is open, because a tap that was meant for that alert would answer the question.
 */
export const askAndWait = <Answer extends string>({
  title,
  message,
  answers,
  destructiveAnswer,
  leave,
}: AwaitedQuestion<Answer>): Promise<Answer | undefined> =>
  new Promise((resolve) => {
    const isAskerHere = createSameUserCheck();
    const buttons: AlertButton[] = (Object.keys(answers) as Answer[]).map((key) => ({
      text: answers[key],
      style: key === destructiveAnswer ? 'destructive' : 'default',
      onPress: () => resolve(key),
    }));
    // This button stands left of a single answer, and below several answers.
    if (leave) buttons.splice(buttons.length > 1 ? buttons.length : 0, 0, { text: leave, style: 'cancel' });
    const ask = (): void => {
      if (!isAskerHere() || isHandlingLateAnswer()) return resolve(undefined);
      if (alert.get().visible) return void waitingAlerts.push(ask);
      showQuestionAlert(title, message, buttons);
      onAlertClosed = () => resolve(undefined);
    };
    ask();
  });

const SUCCESS = /success|saved|complete|created|up to date/;

/** Guesses the type of an alert from its buttons and texts, for callers that name none. */
export function guessAlertType(title = '', message = '', buttons: AlertButton[] = []): AlertType {
  const heading = title.toLowerCase();
  if (buttons.some(({ style }) => style === 'destructive')) return 'danger';
  if (/delete|remove|error|failed/.test(heading) || message.toLowerCase().includes('failed')) return 'danger';
  if (SUCCESS.test(heading)) return /\bnot\b/.test(heading) ? 'danger' : 'success';
  if (/warning|required|validation|invalid|permission/.test(heading)) return 'warning';
  return 'info';
}

/** For `Alert.alert`, which has no types. The app's own code calls the functions above instead. */
export const showInAppAlert = (...texts: Texts): void => {
  const [title, message, buttons] = texts;
  showAlert(guessAlertType(title ?? '', message ?? '', buttons), ...texts);
};

/**
 * Reports that work in the background has failed, and resolves once the alert is on screen. If an alert with the
 * same title is still open, the line is added to it. Any other alert has to be closed first.
 */
export async function showBackgroundErrorAlert(title: string, line: string): Promise<void> {
  while (isHandlingLateAnswer()) await new Promise((resolve) => setTimeout(resolve));
  const shown = alert.get();
  if (shown.visible && shown.title !== title)
    return new Promise((resolve) => waitingAlerts.push(() => resolve(showBackgroundErrorAlert(title, line))));
  showErrorAlert(title, shown.visible && shown.title === title ? `${shown.message}\n\n${line}` : line);
}

export function closeInAppAlert(): void {
  notifyAlertClosed();
  alert.set({ ...alert.get(), visible: false });
  const toShow = waitingAlerts;
  waitingAlerts = [];
  // Deferred, because the handler of the pressed button may show an alert of its own, which goes first.
  if (toShow.length)
    setTimeout(() => {
      for (const showNext of toShow) showNext();
    });
}

let hideTimer: ReturnType<typeof setTimeout> | undefined;

/** Shows a toast for its full time, in place of the current one. */
export function showInAppToast(type: ToastType, message: string): void {
  toast.set({ visible: true, type, message });
  clearTimeout(hideTimer);
  hideTimer = setTimeout(() => toast.set({ ...toast.get(), visible: false }), TOAST_MS);
}

/** Makes React Native's own `Alert.alert(title, message, buttons)` show the app's alert card. */
export function installGlobalAlertInterceptor(): void {
  Alert.alert = (title, message, buttons) => showInAppAlert(title, message, buttons);
}
