import { Modal as PlatformModal, type ModalProps } from 'react-native';
import { KeyboardShell } from './KeyboardShell';

type Props = ModalProps & {
  /** Off: the content stands directly in the modal and does not move for the keyboard. */
  avoidKeyboard?: boolean;
};

/** The app's one modal: sheets, dialogs and full-screen overlays stand in it. */
export function Modal({ avoidKeyboard = true, children, ...modal }: Props) {
  // A browser stacks modals in the order in which they were mounted. Mounting them only while they
  // are open puts the one opened last on top, as on a phone.
  if (modal.visible === false) return null;
  return (
    <PlatformModal {...modal}>
      {avoidKeyboard ? <KeyboardShell>{children}</KeyboardShell> : children}
    </PlatformModal>
  );
}
