/*
 * Draws a wrapping row of buttons, one for each text, and hands the text of the pressed one to
 * `onPick`.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { PANEL_BORDER } from '../../foundation/look/formStyles';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';

/**
 * The texts double as React keys, so they must differ from each other.
 */
type Props = { options: string[]; onPick: (text: string) => void };

/** Suggested messages, which are sent with one tap. */
export const Chips = ({ options, onPick }: Props) => (
  <View style={styles.chips}>
    {options.map((text) => (
      <Pressable
        key={text}
        accessibilityRole="button"
        onPress={() => onPick(text)}
        style={({ pressed }) => [styles.chip, pressed && { opacity: 0.6 }]}
      >
        <Text style={styles.text}>{text}</Text>
      </Pressable>
    ))}
  </View>
);

/**
 * A long text wraps inside its chip, because the width is limited to the row and the height is
 * only a minimum. The radius of 20 is half of that minimum, which makes the ends of a one-line
 * chip round.
 */
const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    maxWidth: '100%',
    minHeight: 40,
    justifyContent: 'center',
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    borderRadius: 20,
    backgroundColor: colors.surface,
  },
  text: { ...type.labelStrong, color: colors.text },
});
