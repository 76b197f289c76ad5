import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { TIGHT_FONT_SCALE } from '../look/tablet';
import { colors, radius, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  values: readonly number[];
  /** The content of the number field beside the buttons. */
  current: number | string;
  textOf: (value: number) => string;
  /** For staff who stand and have one hand free. */
  big?: boolean;
  onPick: (value: number) => void;
};

const LONG = 5;

/** Buttons with the usual numbers, to tap instead of typing. */
export function NumberPresets({ values, current, textOf, big = false, onPick }: Props) {
  const { fontScale } = useWindowDimensions();
  // Long amounts in large letters would be cut off beside each other.
  const isTight = fontScale > TIGHT_FONT_SCALE && values.some((value) => textOf(value).length > LONG);
  const ofFour = isTight ? styles.half : styles.fourth;
  return (
    <View style={styles.grid} accessibilityRole="radiogroup">
      {values.map((value) => {
        const on = String(value) === String(current);
        return (
          <Pressable
            key={value}
            accessibilityRole="radio"
            aria-checked={on}
            style={[
              styles.preset,
              (isTight || values.length === 4) && ofFour,
              big && styles.presetBig,
              on && styles.presetOn,
            ]}
            onPress={() => onPick(value)}
          >
            <Text style={[styles.text, big && styles.textBig, on && styles.textOn]} numberOfLines={1}>
              {textOf(value)}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  preset: {
    flexGrow: 1,
    flexBasis: '30%',
    height: 42,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: radius.sm,
    borderWidth: 1.5,
    borderColor: colors.border,
  },
  fourth: { flexBasis: '20%' },
  half: { flexBasis: '40%' },
  presetBig: { height: 54 },
  presetOn: { borderColor: colors.primary, backgroundColor: colors.primary },
  text: { ...type.figure, color: colors.text },
  // For staff who stand.
  textBig: { fontSize: 16 },
  textOn: { ...type.strongFigure, color: colors.white },
});
