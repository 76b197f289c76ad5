import { StyleSheet } from 'react-native';
import { Text } from './Text';
import { colors, type } from '../look/tokens';

/** A short explanation above or below a field or section. */
export const Hint = ({ text }: { text: string }) => <Text style={styles.hint}>{text}</Text>;

/** Shown above the fields of a form that was opened with restored input. */
export const RestoredHint = () => <Hint text="Typed before and not known to be saved." />;

const styles = StyleSheet.create({
  hint: { ...type.label, color: colors.textMuted },
});
