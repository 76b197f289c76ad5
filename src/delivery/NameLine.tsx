import { StyleSheet, View } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';

/** Somebody's name, however long, and the order's number after it. */
export const NameLine = ({ name, number }: { name: string; number?: string }) => (
  <View style={styles.line}>
    <Text numberOfLines={1} style={styles.name}>
      {name}
    </Text>
    {!!number && <Text style={styles.number}>{number}</Text>}
  </View>
);

const styles = StyleSheet.create({
  line: { flex: 1, flexDirection: 'row', alignItems: 'baseline', gap: 6 },
  name: { flexShrink: 1, ...type.name, color: colors.text },
  number: { ...type.label, color: colors.textMuted },
});
