import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { Modal } from '../foundation/kit/Modal';
import { useInsets } from '../foundation/useInsets';
import type { CodeKind } from '../platform/Camera';
import { ScannerCamera } from './ScannerCamera';

type Props = {
  visible: boolean;
  /** Says what to point the camera at. */
  hint: string;
  kinds?: CodeKind[];
  /** Hears of the first code of each opening, without blanks around it. */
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

function Scanner({ hint, kinds = KINDS, onCode, onClose }: Omit<Props, 'visible'>) {
  const insets = useInsets();
  const [torch, setTorch] = useState(false);
  const hasRead = useRef(false);
  return (
    <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      <ScannerCamera
        kinds={kinds}
        torch={torch}
        onTorch={setTorch}
        hint={hint}
        why="Allow camera access to read codes."
        asksAtOnce
        onCode={(data) => {
          const code = data.trim();
          // It stays in view while the scanner closes.
          if (!code || hasRead.current) return;
          hasRead.current = true;
          onCode(code);
        }}
      />
      <View style={[styles.close, { top: insets.top + 12 }]}>
        <IconButton
          icon="x"
          label="Close scanner"
          size={48}
          iconSize={24}
          color="#FFFFFF"
          background="rgba(11, 18, 32, 0.7)"
          onPress={onClose}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: '#0B1220' },
  close: { position: 'absolute', right: 16 },
});
