import { useEffect } from 'react';
import { Modal as PlatformModal, type ModalProps } from 'react-native';
import { useReloadGuard } from '../reloadGuard';
import { noteScreenChange } from './doubleTaps';
import { KeyboardShell } from './KeyboardShell';

type Props = ModalProps & {
  /** Off: the content stands directly in the modal and does not move for the keyboard. */
  avoidKeyboard?: boolean;
  /** Nothing is lost when the app restarts while this is open. */
  survivesReload?: boolean;
};

/** The app's one modal: sheets, dialogs and full-screen overlays stand in it. */
export function Modal({ avoidKeyboard = true, survivesReload = false, children, ...modal }: Props) {
  const open = modal.visible !== false;
  useReloadGuard(open && !survivesReload);
  useEffect(() => {
    if (!open) return;
    noteScreenChange();
    return noteScreenChange;
  }, [open]);
  // A browser stacks modals in the order in which they were mounted. Mounting them only while they
  // are open puts the one opened last on top, as on a phone.
  if (!open) return null;
  return (
    <PlatformModal {...modal}>
      {avoidKeyboard ? <KeyboardShell>{children}</KeyboardShell> : children}
    </PlatformModal>
  );
}
