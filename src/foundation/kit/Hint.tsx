import { StyleSheet } from 'react-native';
import { Text } from './Text';
import { colors, type } from '../look/tokens';

/** What something is for, above or below it. */
export const Hint = ({ text }: { text: string }) => <Text style={styles.hint}>{text}</Text>;

const styles = StyleSheet.create({
  hint: { ...type.label, color: colors.textMuted },
});
