import { useEffect, useState } from 'react';
import { ActivityIndicator, Image, StyleSheet, useWindowDimensions, View } from 'react-native';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { isTablet } from '../../foundation/look/tablet';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, radius, spacing, type } from '../../foundation/look/tokens';
import type { LabelRoll } from '../labelRolls';
import type { useLabelPreview } from './useLabelPreview';

/** The spinner only appears after this time, because most labels are drawn faster. */
const LATE_MS = 250;
/** A long label is scaled down to leave room for the rest of the page. */
const MAX_HEIGHT = isTablet ? 640 : 560;
/** How much of the screen's height is left between the bars on a tablet in landscape. */
const HEIGHT_SHARE = 0.64;

function useIsLate(isWaiting: boolean): boolean {
  const [isLate, setIsLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsLate(isWaiting), isWaiting ? LATE_MS : 0);
    return () => clearTimeout(timer);
  }, [isWaiting]);
  return isWaiting && isLate;
}

type Props = { preview: ReturnType<typeof useLabelPreview>; roll: LabelRoll };

/** The label exactly as the printer will print it, in its real proportions. */
export function LabelPreview({ preview: { render, isCurrent, error, drawAgain }, roll }: Props) {
  const [room, setRoom] = useState(0);
  const isLate = useIsLate(!isCurrent && !error);
  const { wMm, hMm } = isCurrent && render ? render : { wMm: roll.w, hMm: roll.h };
  const maxHeight = Math.min(MAX_HEIGHT, useWindowDimensions().height * HEIGHT_SHARE);
  const width = Math.min(room, (maxHeight * wMm) / hMm);
  const { label } = render ?? {};
  return (
    <View style={styles.room} onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}>
      <Text style={styles.title}>Preview · {roll.size} mm</Text>
      <View style={[styles.label, { width, height: (width * hMm) / wMm }]}>
        {render && !error && (
          <Image
            accessibilityLabel={`Label: ${label?.pname}, ${label?.price_text}`}
            source={{ uri: `data:image/png;base64,${render.pngB64}` }}
            resizeMode="contain"
            fadeDuration={0}
            style={[StyleSheet.absoluteFill, isLate && styles.old]}
          />
        )}
        {isLate && <ActivityIndicator accessibilityLabel="Drawing the label" color={colors.primary} />}
        {!!error && (
          <View accessibilityRole="alert" style={styles.failed}>
            <Text style={styles.error}>{error}</Text>
            <SoftButton icon="refresh-cw" text="Try again" onPress={drawAgain} />
          </View>
        )}
      </View>
      {isCurrent && label && (
        <Text style={styles.line}>
          {joinWithDots(
            label.price_text,
            label.mfg && `MFG ${label.mfg}`,
            label.exp ? `Best before ${label.exp}` : 'no shelf life set',
            `code ${label.code}`,
            render?.source === 'server' && 'drawn by server',
          )}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  room: { alignItems: 'center', gap: spacing.sm },
  title: { alignSelf: 'flex-start', ...type.labelStrong, color: colors.textSecondary },
  label: {
    justifyContent: 'center',
    borderRadius: radius.xs,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.textFaint,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  old: { opacity: 0.15 },
  failed: { alignItems: 'center', gap: spacing.sm, padding: spacing.md },
  error: { ...type.labelStrong, textAlign: 'center', color: colors.danger },
  line: { ...type.label, textAlign: 'center', color: colors.textMuted },
});
