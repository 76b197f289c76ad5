import { StyleSheet } from 'react-native';
import { Text } from './Text';
import { colors, fonts } from '../look/tokens';

/** What something is for, above or below it. */
export const Hint = ({ text }: { text: string }) => <Text style={styles.hint}>{text}</Text>;

const styles = StyleSheet.create({
  hint: { fontFamily: fonts.bodyMedium, fontSize: 12.5, lineHeight: 18, color: colors.textMuted },
});
