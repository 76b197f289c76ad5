import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../../foundation/kit/IconButton';
import { Modal } from '../../foundation/kit/Modal';
import { useInsets } from '../../foundation/useInsets';
import { ScannerCamera } from '../../scanner/ScannerCamera';

type Props = {
  visible: boolean;
  /** Hears of the first code alone, without blanks around it. */
  onCode: (code: string) => void;
  onClose: () => void;
};

/** Reads one code off a packet. */
export const PackCodeModal = ({ visible, ...showing }: Props) => (
  <Modal visible={visible} animationType="slide" avoidKeyboard={false} onRequestClose={showing.onClose}>
    <Showing {...showing} />
  </Modal>
);

function Showing({ onCode, onClose }: Omit<Props, 'visible'>) {
  const insets = useInsets();
  const [torch, setTorch] = useState(false);
  const isTaken = useRef(false);
  return (
    <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      <ScannerCamera
        torch={torch}
        onTorch={setTorch}
        hint="Align barcode inside the frame"
        onCode={(data) => {
          const code = data.trim();
          // It stays in view while the scanner closes.
          if (!code || isTaken.current) return;
          isTaken.current = true;
          onCode(code);
        }}
      />
      <View style={[styles.close, { top: insets.top + 12 }]}>
        <IconButton
          icon="x"
          label="Close scanner"
          size={42}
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
