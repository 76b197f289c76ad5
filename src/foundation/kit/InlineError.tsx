import { type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { colors, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  /** Undefined while there is no error. */
  text: string | undefined;
  style?: StyleProp<TextStyle>;
};

/** An error message right beside the field or button that it is about. */
export const InlineError = ({ text, style }: Props) =>
  text ? (
    <Text accessibilityRole="alert" style={[styles.problem, style]}>
      {text}
    </Text>
  ) : null;

const styles = StyleSheet.create({
  problem: { ...type.labelStrong, color: colors.danger },
});
