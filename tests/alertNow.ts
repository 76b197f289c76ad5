import { type AlertState, closeInAppAlert, subscribeAlert } from '../src/foundation/alerts/alertStore';

/** The alert that stands, for tests that draw no app around what they try. */
export function alertNow(): AlertState {
  let alert!: AlertState;
  subscribeAlert((state) => {
    alert = state;
  })();
  return alert;
}

/** Presses a button of it. */
export function answerAlert(text: string): void {
  const { onPress } = alertNow().buttons.find((button) => button.text === text)!;
  closeInAppAlert();
  onPress?.();
}
