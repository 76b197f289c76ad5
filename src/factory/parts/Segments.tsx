import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { PANEL_BORDER } from '../../foundation/look/formStyles';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';

type Props<Key extends string> = {
  options: readonly { key: Key; text: string; color?: string }[];
  value: Key;
  onChange: (key: Key) => void;
  style?: StyleProp<ViewStyle>;
};

/** A few options side by side over the whole width, of which one is selected. Each can have its own colour. */
export const Segments = <Key extends string>({ options, value, onChange, style }: Props<Key>) => (
  <View accessibilityRole="radiogroup" style={[styles.row, style]}>
    {options.map(({ key, text, color = colors.primary }) => {
      const on = key === value;
      return (
        <Pressable
          key={key}
          accessibilityRole="radio"
          aria-checked={on}
          onPress={() => {
            haptics.selection();
            onChange(key);
          }}
          style={[styles.way, on && { borderColor: color, backgroundColor: color }]}
        >
          <Text style={[styles.text, on && styles.textOn]}>{text}</Text>
        </Pressable>
      );
    })}
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  way: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 44,
    paddingHorizontal: 6,
    paddingVertical: 5,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    backgroundColor: colors.surface,
  },
  text: { ...type.labelStrong, textAlign: 'center', color: colors.textSecondary },
  textOn: { color: colors.white },
});
