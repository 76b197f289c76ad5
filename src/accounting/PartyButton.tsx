import { Pressable, StyleSheet, View } from 'react-native';
import { field, label as labelStyle } from '../foundation/look/formStyles';
import { type FeatherName, Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { colors, tabularDigits, type } from '../foundation/look/tokens';

type Props = {
  label: string;
  icon: FeatherName;
  /** Undefined until a party is chosen. */
  name: string | undefined;
  hint: string;
  sub: string | undefined;
  onPress: () => void;
};

/** Shows the customer or supplier of a payment; a tap opens the list to choose from. */
export const PartyButton = ({ label, icon, name, hint, sub, onPress }: Props) => (
  <View style={{ gap: 6 }}>
    <Text style={labelStyle}>{label}</Text>
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${label}: ${name ?? hint}`}
      onPress={onPress}
      style={({ pressed }) => [field, styles.button, pressed && { backgroundColor: colors.surfaceSoft }]}
    >
      <Icon name={icon} size={18} color={colors.primary} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={[styles.name, !name && { color: colors.textFaint }]}>
          {name ?? hint}
        </Text>
        {!!sub && (
          <Text numberOfLines={1} style={styles.sub}>
            {sub}
          </Text>
        )}
      </View>
      <Icon name="chevron-right" size={17} color={colors.textMuted} />
    </Pressable>
  </View>
);

const styles = StyleSheet.create({
  button: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 54, paddingVertical: 8 },
  texts: { flex: 1, gap: 1 },
  name: { ...type.name, color: colors.text },
  sub: { ...tabularDigits, ...type.label, color: colors.textMuted },
});
