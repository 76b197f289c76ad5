import { useEffect, useState } from 'react';
import type { AlertButton } from 'react-native';
import { haptics } from '../../platform/haptics';
import { AlertCard, AlertCardButton } from './AlertCard';
import { actionColor, alertLook } from './alertLook';
import {
  type AlertState,
  type AlertType,
  closeInAppAlert,
  subscribeAlert,
  subscribeToast,
  type ToastState,
} from './alertStore';
import { FloatingToast } from './FloatingToast';

const ENTRANCE = { from: 0.88, overshoot: 1.4, growMs: 190, fadeMs: 170 };

const buttonColor = (type: AlertType, { style }: AlertButton): string | undefined =>
  style === 'cancel' ? undefined : actionColor(type, style === 'destructive');

function pressButton(button: AlertButton): void {
  if (button.style === 'destructive') haptics.warning();
  else haptics.selection();
  closeInAppAlert();
  button.onPress?.();
}

/** Draws the app's alerts and toasts. Mounted once, at the root, above all pages. */
export function GlobalCustomAlertHost() {
  // The count is the card's key, so that each new alert mounts a new card and plays its entrance.
  const [{ alert, count }, setAlert] = useState<{ alert: AlertState | null; count: number }>({
    alert: null,
    count: 0,
  });
  const [toast, setToast] = useState<ToastState | null>(null);

  useEffect(() => subscribeAlert((next) => setAlert(({ count }) => ({ alert: next, count: count + 1 }))), []);
  useEffect(() => subscribeToast(setToast), []);

  const stacked = (alert?.buttons.length ?? 0) > 2;
  return (
    <>
      {toast?.visible && <FloatingToast {...toast} />}
      {alert?.visible && (
        <AlertCard
          key={count}
          {...alertLook(alert.type)}
          title={alert.title}
          message={alert.message}
          entrance={ENTRANCE}
          stacked={stacked}
          onBack={closeInAppAlert}
        >
          {alert.buttons.map((button, index) => (
            <AlertCardButton
              // Two buttons may have the same caption, and their order never changes.
              // oxlint-disable-next-line react/no-array-index-key
              key={index}
              text={button.text ?? 'OK'}
              fill={buttonColor(alert.type, button)}
              grow={stacked ? undefined : 1}
              onPress={() => pressButton(button)}
            />
          ))}
        </AlertCard>
      )}
    </>
  );
}
