import { useEffect, useEffectEvent, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { Modal } from '../foundation/kit/Modal';
import { Text } from '../foundation/kit/Text';
import { fonts, spacing } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';
import { CodeCamera, type CodeKind, useCameraPermission } from '../platform/Camera';

type Props = {
  visible: boolean;
  /** Says what to point the camera at. */
  hint: string;
  /** Called once for each opening. */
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

function Scanner({ hint, onCode, onClose }: Omit<Props, 'visible'>) {
  const insets = useInsets();
  const { granted, ask } = useCameraPermission();
  const askOnce = useEffectEvent(() => void ask());
  useEffect(() => {
    if (granted === false) askOnce();
  }, [granted]);

  const hasRead = useRef(false);
  const read = (text: string): void => {
    const code = text.trim();
    if (!code || hasRead.current) return;
    hasRead.current = true;
    onCode(code);
  };

  return (
    <View style={styles.screen}>
      {granted && <CodeCamera kinds={KINDS} onCode={read} style={StyleSheet.absoluteFill} />}
      <View style={styles.middle}>
        {granted === false ? (
          <Text style={styles.text}>Camera permission needed</Text>
        ) : (
          <View style={styles.frame} />
        )}
      </View>
      <View style={[styles.close, { top: insets.top + spacing.md }]}>
        <IconButton
          icon="x"
          label="Close scanner"
          size={52}
          iconSize={26}
          color="#FFFFFF"
          background="rgba(11, 18, 32, 0.6)"
          onPress={onClose}
        />
      </View>
      <Text style={[styles.text, styles.hint, { bottom: insets.bottom + spacing.xl }]}>{hint}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000000' },
  middle: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  frame: { width: 280, height: 150, borderWidth: 3, borderColor: '#FFFFFF', borderRadius: 18 },
  close: { position: 'absolute', right: spacing.lg },
  hint: { position: 'absolute', left: spacing.lg, right: spacing.lg, pointerEvents: 'none' },
  text: { fontFamily: fonts.bodySemi, fontSize: 17, lineHeight: 23, color: '#FFFFFF', textAlign: 'center' },
});
