import { StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';

export const SectionTitle = ({ title, subtitle }: { title: string; subtitle?: string }) => (
  <View style={styles.row}>
    <Text style={styles.title}>{title}</Text>
    {!!subtitle && <Text style={styles.subtitle}>{subtitle}</Text>}
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', justifyContent: 'space-between' },
  title: { ...type.name, color: colors.text },
  subtitle: { ...type.label, color: colors.textMuted },
});
