import type { FeatherName } from '../kit/Icon';
import { colors } from '../look/tokens';
import type { AlertType, ToastType } from './alertStore';

type AlertLook = { icon: FeatherName; tint: string; color: string };

const ALERTS: Record<AlertType, AlertLook> = {
  success: { icon: 'check-circle', tint: colors.successPale, color: colors.success },
  warning: { icon: 'alert-triangle', tint: colors.warningPale, color: colors.warning },
  danger: { icon: 'alert-circle', tint: colors.dangerPale, color: colors.danger },
  info: { icon: 'info', tint: colors.primaryPale, color: colors.primary },
};

export const alertLook = (type: AlertType): AlertLook => ALERTS[type] ?? ALERTS.info;

type ToastLook = { icon: FeatherName; fill: string; border: string; text: string; color: string };

const TOASTS: Record<ToastType, ToastLook> = {
  error: {
    icon: 'alert-circle',
    fill: colors.dangerPale,
    border: colors.dangerLine,
    text: colors.dangerStrong,
    color: colors.danger,
  },
  info: {
    icon: 'info',
    fill: colors.primaryPale,
    border: colors.primaryLine,
    text: colors.primaryStrong,
    color: colors.primary,
  },
  success: {
    icon: 'check-circle',
    fill: colors.successPale,
    border: colors.successLine,
    text: colors.successStrong,
    color: colors.success,
  },
};

export const toastLook = (type: ToastType): ToastLook => TOASTS[type] ?? TOASTS.success;

/** The colour of an alert's main button. */
export const actionColor = (type: AlertType, destructive: boolean): string => {
  if (destructive) return colors.danger;
  return type === 'success' ? colors.success : colors.primary;
};
