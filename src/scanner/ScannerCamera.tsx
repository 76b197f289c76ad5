import { useEffect, useEffectEvent } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { BigButton } from '../foundation/kit/BigButton';
import { Text } from '../foundation/kit/Text';
import { colors, radius, spacing, type } from '../foundation/look/tokens';
import { CodeCamera, type CodeKind, useCameraPermission } from '../platform/Camera';
import { haptics } from '../platform/haptics';
import { links } from '../platform/links';
import { AnimatedView } from '../platform/AnimatedView';

/** The kinds of codes that are printed on products and their packs. */
export const PRODUCT_CODES: CodeKind[] = [
  'ean13',
  'ean8',
  'upc_a',
  'upc_e',
  'code128',
  'code39',
  'qr',
  'itf14',
];
const FRAME = { width: 270, height: 180 };

type Props = {
  kinds?: CodeKind[];
  torch: boolean;
  onTorch: (torch: boolean) => void;
  flash?: { ok: boolean; at: number } | null;
  /** The code that is being looked up. Shown in place of the hint. */
  pendingCode?: string;
  hint?: string;
  /** Heading shown while the camera is not allowed. */
  permissionTitle?: string;
  /** Explains why the camera is needed. Shown while it is not allowed. */
  why?: string;
  /** Text of the button that asks for the camera permission. */
  permissionButton?: string;
  /** Asks for the camera permission as soon as the scanner opens, without a press on the button. */
  asksPermissionOnOpen?: boolean;
  onCode: (code: string) => void;
};

/** The camera preview with a frame to aim with, or a request for the camera permission. */
export function ScannerCamera({
  kinds = PRODUCT_CODES,
  torch,
  onTorch,
  flash,
  pendingCode,
  hint = 'Point camera at product barcode',
  permissionTitle = 'Camera Permission Needed',
  why = 'Allow camera access to instantly scan product barcodes directly into POS bills.',
  permissionButton = 'Grant Camera Access',
  asksPermissionOnOpen = false,
  onCode,
}: Props) {
  const permission = useCameraPermission();
  const { granted, blocked } = permission;
  const askOnce = useEffectEvent(() => void permission.ask());
  useEffect(() => {
    if (asksPermissionOnOpen && granted === false && !blocked) askOnce();
  }, [asksPermissionOnOpen, granted, blocked]);

  if (permission.granted === null) return <View style={styles.box} />;
  if (!permission.granted) {
    return (
      <View style={styles.refused}>
        <View style={styles.refusedIcon}>
          <Icon name="camera-off" size={28} color={colors.white} />
        </View>
        <Text style={styles.refusedTitle}>{permissionTitle}</Text>
        <Text style={styles.refusedText}>{why}</Text>
        <BigButton
          text={permissionButton}
          // After a permanent refusal the system no longer asks, so the permission can only be given in its
          // settings.
          onPress={() => void (permission.blocked ? links.openAppSettings() : permission.ask())}
        />
      </View>
    );
  }

  return (
    <View style={styles.box}>
      <CodeCamera kinds={kinds} torch={torch} onCode={onCode} style={StyleSheet.absoluteFill} />
      <View style={styles.aim} pointerEvents="none">
        <View style={styles.frame}>
          {CORNERS.map((corner, index) => (
            <View key={index} style={[styles.corner, corner]} />
          ))}
          <AnimatedView style={[styles.line, SWEEP]} />
          {flash && (
            <AnimatedView
              key={flash.at}
              style={[
                StyleSheet.absoluteFill,
                styles.flash,
                { backgroundColor: flash.ok ? colors.coGreen : colors.danger },
                FADE,
              ]}
            />
          )}
        </View>
        <Text style={styles.hint} accessibilityLiveRegion="polite">
          {pendingCode ? `Looking up ${pendingCode}…` : hint}
        </Text>
      </View>
      <Pressable
        accessibilityRole="switch"
        aria-checked={torch}
        style={[styles.torch, torch && styles.torchOn]}
        onPress={() => {
          haptics.light();
          onTorch(!torch);
        }}
      >
        <Icon name={torch ? 'zap' : 'zap-off'} size={16} color={torch ? colors.text : colors.white} />
        <Text style={[styles.torchText, torch && { color: colors.text }]}>
          {torch ? 'Flash ON' : 'Flash OFF'}
        </Text>
      </Pressable>
    </View>
  );
}

const SWEEP = {
  animationName: {
    from: { transform: [{ translateY: 0 }] },
    to: { transform: [{ translateY: FRAME.height - 2 }] },
  },
  animationDuration: 1400,
  animationTimingFunction: 'ease-in-out',
  animationDirection: 'alternate',
  animationIterationCount: 'infinite',
} as const;

const FADE = {
  opacity: 0,
  animationName: { from: { opacity: 0.85 }, to: { opacity: 0 } },
  animationDuration: 260,
} as const;

const ARM = { borderColor: colors.white };
const CORNERS = [
  { ...ARM, top: 0, left: 0, borderTopWidth: 4, borderLeftWidth: 4, borderTopLeftRadius: radius.md },
  { ...ARM, top: 0, right: 0, borderTopWidth: 4, borderRightWidth: 4, borderTopRightRadius: radius.md },
  { ...ARM, bottom: 0, left: 0, borderBottomWidth: 4, borderLeftWidth: 4, borderBottomLeftRadius: radius.md },
  {
    ...ARM,
    bottom: 0,
    right: 0,
    borderBottomWidth: 4,
    borderRightWidth: 4,
    borderBottomRightRadius: radius.md,
  },
];

const styles = StyleSheet.create({
  box: { flex: 1 },
  aim: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', gap: spacing.lg },
  frame: { ...FRAME, flexShrink: 1, borderRadius: radius.md, overflow: 'hidden' },
  corner: { position: 'absolute', width: 34, height: 34 },
  line: { height: 2, marginHorizontal: 14, borderRadius: 1, backgroundColor: colors.danger },
  flash: { borderRadius: radius.md },
  hint: {
    ...type.textSmall,
    color: colors.white,
    backgroundColor: colors.shade,
    borderRadius: radius.lg,
    overflow: 'hidden',
    paddingHorizontal: 14,
    paddingVertical: 6,
  },
  torch: {
    position: 'absolute',
    bottom: spacing.lg,
    right: spacing.lg,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 42,
    paddingHorizontal: 16,
    borderRadius: 21,
    backgroundColor: colors.shade,
  },
  torchOn: { backgroundColor: colors.warningLine },
  torchText: { ...type.labelStrong, color: colors.white },
  refused: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: spacing.md, padding: spacing.xl },
  refusedIcon: {
    width: 68,
    height: 68,
    borderRadius: 34,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.glass,
  },
  refusedTitle: { ...type.title, color: colors.white },
  refusedText: { ...type.text, color: colors.textOnDark, textAlign: 'center', maxWidth: 320 },
});
