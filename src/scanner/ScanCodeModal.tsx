import { useRef, useState } from 'react';
import { StatusBar, StyleSheet, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { Modal } from '../foundation/kit/Modal';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import type { CodeKind } from '../platform/Camera';
import { ScannerCamera } from './ScannerCamera';

type Props = {
  visible: boolean;
  title?: string;
  /** Tells the user what to point the camera at. */
  hint: string;
  /** Explains why the camera is needed. Shown while it is not allowed. */
  why?: string;
  kinds?: CodeKind[];
  /** Called once per opening, with the first code, trimmed. */
  onCode: (code: string) => void;
  onClose: () => void;
};

const KINDS: CodeKind[] = ['code128', 'qr', 'code39'];

/** Reads one code with the camera. */
export const ScanCodeModal = ({ visible, ...scanner }: Props) => (
  <Modal visible={visible} animationType="slide" avoidKeyboard={false} onRequestClose={scanner.onClose}>
    <Scanner {...scanner} />
  </Modal>
);

function Scanner({
  title,
  hint,
  why = 'Allow camera access to read codes.',
  kinds = KINDS,
  onCode,
  onClose,
}: Omit<Props, 'visible'>) {
  const insets = useInsets();
  const [torch, setTorch] = useState(false);
  const hasRead = useRef(false);
  return (
    <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      <StatusBar barStyle="light-content" />
      <ScannerCamera
        kinds={kinds}
        torch={torch}
        onTorch={setTorch}
        hint={hint}
        permissionTitle="Camera permission needed"
        why={why}
        asksPermissionOnOpen
        onCode={(data) => {
          const code = data.trim();
          // The camera still sees the code while the scanner closes, but it must be reported only once.
          if (!code || hasRead.current) return;
          hasRead.current = true;
          onCode(code);
        }}
      />
      <View style={[styles.head, { top: insets.top + 12 }]}>
        <Text style={styles.title}>{title}</Text>
        <IconButton
          icon="x"
          label="Close scanner"
          size={48}
          iconSize={24}
          color={colors.white}
          background={colors.shade}
          onPress={onClose}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.night },
  head: { position: 'absolute', left: 16, right: 16, flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1, ...type.title, color: colors.white },
});
