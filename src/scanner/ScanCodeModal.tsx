import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { Modal } from '../foundation/kit/Modal';
import { Text } from '../foundation/kit/Text';
import { colors, fonts, spacing } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';
import { CodeCamera, type CodeKind, useCameraPermission } from '../platform/Camera';

type Props = {
  visible: boolean;
  /** Says what to point the camera at. */
  hint: string;
  kinds?: CodeKind[];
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

function Scanner({ hint, kinds = KINDS, onCode, onClose }: Omit<Props, 'visible'>) {
  const insets = useInsets();
  const [torch, setTorch] = useState(false);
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
      {granted && <CodeCamera kinds={kinds} torch={torch} onCode={read} style={StyleSheet.absoluteFill} />}
      <View style={styles.middle}>
        {granted === false ? (
          <Text style={styles.text}>Camera permission needed</Text>
        ) : (
          <View style={styles.frame} />
        )}
      </View>
      <View style={[styles.tools, { top: insets.top + spacing.md }]}>
        <IconButton
          icon={torch ? 'zap' : 'zap-off'}
          label={torch ? 'Light off' : 'Light on'}
          size={52}
          iconSize={24}
          color={torch ? colors.text : '#FFFFFF'}
          background={torch ? '#FDE68A' : 'rgba(11, 18, 32, 0.6)'}
          onPress={() => setTorch(!torch)}
        />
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
  tools: {
    position: 'absolute',
    left: spacing.lg,
    right: spacing.lg,
    flexDirection: 'row',
    justifyContent: 'space-between',
  },
  hint: { position: 'absolute', left: spacing.lg, right: spacing.lg, pointerEvents: 'none' },
  text: { fontFamily: fonts.bodySemi, fontSize: 17, lineHeight: 23, color: '#FFFFFF', textAlign: 'center' },
});
