import { useRef, useState } from 'react';
import { ActivityIndicator, Pressable, StatusBar, StyleSheet, useWindowDimensions, View } from 'react-native';
import { primaryBtn, primaryBtnText } from '../../../foundation/look/formStyles';
import { Icon } from '../../../foundation/kit/Icon';
import { IconButton } from '../../../foundation/kit/IconButton';
import { Modal } from '../../../foundation/kit/Modal';
import { Text } from '../../../foundation/kit/Text';
import { colors, radius, SCREEN_X, spacing, type } from '../../../foundation/look/tokens';
import { useInsets } from '../../../foundation/look/useInsets';
import { useNamedLock } from '../../../foundation/turns/useNamedLock';
import { useCameraPermission } from '../../../platform/Camera';
import { haptics } from '../../../platform/haptics';
import { links } from '../../../platform/links';
import { AnimatedView } from '../../../platform/AnimatedView';
import { StillCamera, type StillCameraHandle } from '../../../platform/StillCamera';

type Props = {
  visible: boolean;
  title?: string;
  /** Called with the local URL of each photo. The camera stays open until the caller closes it. */
  onCaptured: (address: string) => void;
  onClose: () => void;
};

/** Takes photos of goods without leaving the app. */
export function InAppProductCameraModal({ visible, ...pageProps }: Props) {
  // Kept while the camera is closed, because several photos are often taken in the same dark place.
  const [torch, setTorch] = useState(false);
  return (
    <Modal visible={visible} animationType="fade" avoidKeyboard={false} onRequestClose={pageProps.onClose}>
      <StatusBar barStyle="light-content" />
      <CameraPage {...pageProps} torch={torch} onTorch={setTorch} />
    </Modal>
  );
}

type CameraPageProps = Omit<Props, 'visible'> & { torch: boolean; onTorch: (torch: boolean) => void };

function CameraPage({ title = 'Product Photo', onCaptured, onClose, torch, onTorch }: CameraPageProps) {
  const insets = useInsets();
  const { width } = useWindowDimensions();
  const permission = useCameraPermission();
  const camera = useRef<StillCameraHandle>(null);
  const [ready, setReady] = useState(false);
  const { running: taking, start } = useNamedLock('product photo');
  const [shots, setShots] = useState(0);
  const guide = Math.min(width - 48, 340);

  async function capture(): Promise<void> {
    const address = await camera.current?.take(0.9);
    if (address) onCaptured(address);
  }

  const take = (): Promise<void> =>
    start(async () => {
      setShots(shots + 1);
      haptics.medium();
      try {
        await capture();
      } catch (error) {
        console.warn('[InAppProductCameraModal] Capture error:', error);
        haptics.error();
      }
    });

  const close = (
    <IconButton
      icon="x"
      label="Close camera"
      size={42}
      color={colors.white}
      background={colors.glass}
      onPress={onClose}
    />
  );

  if (!permission.granted) {
    return (
      <View style={[styles.page, { paddingTop: insets.top + 8 }]}>
        <View style={styles.corner}>{close}</View>
        {permission.granted === false && (
          <View style={styles.question}>
            <View style={styles.disc}>
              <Icon name="camera" size={30} color={colors.coGreen} />
            </View>
            <Text style={styles.questionTitle}>Camera Permission Required</Text>
            <Text style={styles.questionText}>
              To quickly snap clean product photos directly inside the app, please grant camera access.
            </Text>
            <Pressable
              accessibilityRole="button"
              style={[primaryBtn, styles.allow]}
              // After a final refusal the system no longer asks, so open the app's settings instead.
              onPress={() => void (permission.blocked ? links.openAppSettings() : permission.ask())}
            >
              <Text style={primaryBtnText}>Allow Camera</Text>
            </Pressable>
          </View>
        )}
      </View>
    );
  }

  return (
    <View style={styles.page}>
      <StillCamera
        ref={camera}
        torch={torch}
        onReady={() => setReady(true)}
        style={StyleSheet.absoluteFill}
      />
      <View style={styles.aim} pointerEvents="none">
        <View style={[styles.guide, { width: guide, height: guide }]}>
          <View style={styles.upright} />
          <View style={styles.level} />
          {CORNERS.map((corner, nth) => (
            <View key={nth} style={[styles.mark, corner]} />
          ))}
        </View>
        <Text style={styles.tip}>Center the product in the square box</Text>
      </View>
      <View style={[styles.top, { paddingTop: insets.top + 8 }]}>
        {close}
        <Text style={styles.title} numberOfLines={1} accessibilityRole="header">
          {title}
        </Text>
        <Pressable
          accessibilityRole="switch"
          accessibilityLabel="Torch"
          aria-checked={torch}
          hitSlop={6}
          style={[styles.torch, torch && styles.torchOn]}
          onPress={() => {
            haptics.light();
            onTorch(!torch);
          }}
        >
          <Icon name={torch ? 'zap' : 'zap-off'} size={18} color={torch ? colors.amber : colors.white} />
        </Pressable>
      </View>
      <View style={[styles.bottom, { paddingBottom: insets.bottom + 20 }]}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Take photo"
          aria-busy={taking}
          aria-disabled={!ready || taking}
          disabled={!ready || taking}
          style={({ pressed }) => [styles.shutter, (pressed || !ready || taking) && { opacity: 0.6 }]}
          onPress={() => void take()}
        >
          {taking ? <ActivityIndicator color={colors.text} /> : <View style={styles.core} />}
        </Pressable>
      </View>
      {shots > 0 && <AnimatedView key={shots} pointerEvents="none" style={[styles.flash, FLASH]} />}
    </View>
  );
}

/** The white flash over the picture appears within 60 ms and is gone after another 120. */
const FLASH = {
  animationName: { from: { opacity: 0 }, '33%': { opacity: 1 }, to: { opacity: 0 } },
  animationDuration: 180,
} as const;

const CORNERS = [
  { top: -1, left: -1, borderTopWidth: 4, borderLeftWidth: 4 },
  { top: -1, right: -1, borderTopWidth: 4, borderRightWidth: 4 },
  { bottom: -1, left: -1, borderBottomWidth: 4, borderLeftWidth: 4 },
  { bottom: -1, right: -1, borderBottomWidth: 4, borderRightWidth: 4 },
];

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.night },
  corner: { paddingHorizontal: SCREEN_X },
  question: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: spacing.md, padding: spacing.xl },
  disc: {
    width: 72,
    height: 72,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.glass,
  },
  questionTitle: { ...type.title, color: colors.white },
  questionText: { maxWidth: 320, ...type.text, textAlign: 'center', color: colors.textOnDark },
  allow: { height: 48, paddingHorizontal: 24, borderRadius: radius.sm, backgroundColor: colors.coGreen },
  aim: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', gap: spacing.lg },
  guide: { borderWidth: 1, borderColor: colors.glass },
  upright: {
    position: 'absolute',
    left: '50%',
    top: 0,
    bottom: 0,
    width: StyleSheet.hairlineWidth,
    backgroundColor: colors.glass,
  },
  level: {
    position: 'absolute',
    top: '50%',
    left: 0,
    right: 0,
    height: StyleSheet.hairlineWidth,
    backgroundColor: colors.glass,
  },
  mark: { position: 'absolute', width: 30, height: 30, borderColor: colors.coGreen },
  tip: {
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderRadius: radius.md,
    overflow: 'hidden',
    backgroundColor: colors.shade,
    ...type.textSmall,
    color: colors.white,
  },
  top: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: SCREEN_X,
    paddingBottom: 10,
    backgroundColor: colors.backdrop,
  },
  title: { flex: 1, ...type.title, textAlign: 'center', color: colors.white },
  torch: {
    width: 42,
    height: 42,
    borderRadius: 21,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.glass,
  },
  // Like `colors.glass`, but amber.
  torchOn: { backgroundColor: 'rgba(245, 158, 11, 0.25)' },
  bottom: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    alignItems: 'center',
    paddingTop: 20,
    backgroundColor: colors.backdrop,
  },
  shutter: {
    width: 76,
    height: 76,
    borderRadius: 38,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 4,
    borderColor: colors.textOnDark,
    backgroundColor: colors.surface,
  },
  core: { width: 58, height: 58, borderRadius: 29, borderWidth: 2, borderColor: colors.text },
  flash: { ...StyleSheet.absoluteFill, opacity: 0, backgroundColor: colors.surface },
});
