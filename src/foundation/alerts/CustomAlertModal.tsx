import { haptics } from '../../platform/haptics';
import { AlertCard, AlertCardButton } from './AlertCard';
import { actionColor, alertLook } from './alertLook';
import type { AlertType } from './alertStore';

type Props = {
  visible: boolean;
  type?: AlertType;
  title: string;
  message: string;
  confirmText?: string;
  cancelText?: string;
  isDestructive?: boolean;
  onConfirm: () => void;
  /** Without it the card has no cancel button and the back key confirms. */
  onCancel?: () => void;
};

const ENTRANCE = { from: 0.9, overshoot: 1.5, growMs: 180, fadeMs: 160 };

/** An alert whose visibility the page controls. Currently unused. */
export function CustomAlertModal({
  visible,
  type = 'info',
  title,
  message,
  confirmText = 'OK',
  cancelText = 'Cancel',
  isDestructive = false,
  onConfirm,
  onCancel,
}: Props) {
  if (!visible) return null;
  const look = alertLook(type);

  const confirm = () => {
    if (isDestructive) haptics.warning();
    else if (type === 'success') haptics.success();
    else haptics.medium();
    onConfirm();
  };
  const cancel = () => {
    haptics.selection();
    onCancel?.();
  };

  return (
    <AlertCard
      {...look}
      icon={isDestructive && type === 'danger' ? 'trash-2' : look.icon}
      title={title}
      message={message}
      entrance={ENTRANCE}
      onBack={onCancel ?? onConfirm}
    >
      {onCancel && <AlertCardButton text={cancelText} grow={1} onPress={cancel} />}
      <AlertCardButton
        text={confirmText}
        fill={actionColor(type, isDestructive)}
        grow={onCancel ? 1.2 : 1}
        onPress={confirm}
      />
    </AlertCard>
  );
}
