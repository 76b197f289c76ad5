import { type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { colors, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  /** None while all is well. */
  text: string | undefined;
  style?: StyleProp<TextStyle>;
};

/** Why something was not accepted or done, right where it was tried. */
export const Problem = ({ text, style }: Props) =>
  text ? (
    <Text accessibilityRole="alert" style={[styles.problem, style]}>
      {text}
    </Text>
  ) : null;

const styles = StyleSheet.create({
  problem: { ...type.labelStrong, color: colors.danger },
});
