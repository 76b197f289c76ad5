import { type AlertState, closeInAppAlert, subscribeAlert } from '../src/foundation/alerts/alertStore';

/** The alert that is open, for tests that do not render alerts. */
export function currentAlert(): AlertState {
  let alert!: AlertState;
  subscribeAlert((state) => {
    alert = state;
  })();
  return alert;
}

/** Presses a button of the open alert. */
export function answerAlert(text: string): void {
  const { onPress } = currentAlert().buttons.find((button) => button.text === text)!;
  closeInAppAlert();
  onPress?.();
}
