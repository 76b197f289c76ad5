import { Pressable, StyleSheet, View } from 'react-native';
import { field, label as labelStyle } from '../../foundation/look/formStyles';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';

type Props = {
  label: string;
  /** The chosen value, or a request to choose one. */
  text: string;
  isEmpty?: boolean;
  onPress: () => void;
};

/** A field that is filled from a sheet of choices. */
export const ChoiceButton = ({ label, text, isEmpty, onPress }: Props) => (
  <View style={styles.box}>
    <Text style={labelStyle}>{label}</Text>
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${label}: ${text}`}
      onPress={onPress}
      style={({ pressed }) => [field, styles.button, pressed && { backgroundColor: colors.surfaceSoft }]}
    >
      <Text numberOfLines={1} style={[styles.text, isEmpty && { color: colors.textFaint }]}>
        {text}
      </Text>
      <Icon name="chevron-down" size={17} color={colors.textMuted} />
    </Pressable>
  </View>
);

const styles = StyleSheet.create({
  box: { gap: 6 },
  button: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 44 },
  text: { flex: 1, ...type.text, color: colors.text },
});
