import type { FeatherName } from '../kit/Icon';
import { colors } from '../look/tokens';
import type { AlertType, ToastType } from './alertStore';

type AlertLook = { icon: FeatherName; tint: string; color: string };

const ALERTS: Record<AlertType, AlertLook> = {
  success: { icon: 'check-circle', tint: '#ECFDF5', color: colors.success },
  warning: { icon: 'alert-triangle', tint: '#FFFBEB', color: colors.warning },
  danger: { icon: 'alert-circle', tint: '#FEF2F2', color: colors.danger },
  info: { icon: 'info', tint: '#EFF6FF', color: colors.primary },
};

export const alertLook = (type: AlertType): AlertLook => ALERTS[type] ?? ALERTS.info;

type ToastLook = { icon: FeatherName; fill: string; border: string; text: string; color: string };

const TOASTS: Record<ToastType, ToastLook> = {
  error: { icon: 'alert-circle', fill: '#FEF2F2', border: '#FECACA', text: '#B91C1C', color: colors.danger },
  info: { icon: 'info', fill: '#EFF6FF', border: '#BFDBFE', text: '#1D4ED8', color: colors.primary },
  success: {
    icon: 'check-circle',
    fill: '#ECFDF5',
    border: '#A7F3D0',
    text: '#047857',
    color: colors.success,
  },
};

export const toastLook = (type: ToastType): ToastLook => TOASTS[type] ?? TOASTS.success;

/** The main button of an alert of this type. */
export const actionColor = (type: AlertType, destructive: boolean): string => {
  if (destructive) return colors.danger;
  return type === 'success' ? colors.success : colors.primary;
};
