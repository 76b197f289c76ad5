import { ActivityIndicator, StyleSheet } from 'react-native';
import { primaryBtn, primaryBtnText } from '../../foundation/look/formStyles';
import { Button } from '../../foundation/kit/Button';
import { Text } from '../../foundation/kit/Text';
import { colors, radius } from '../../foundation/look/tokens';

type Props = { text: string; busy: boolean; onPress: () => void };

/** Stays in sight above the form and its keyboard. */
export const SaveButton = ({ text, busy, onPress }: Props) => (
  <Button
    label={text}
    busy={busy}
    onPress={onPress}
    style={({ pressed }) => [primaryBtn, styles.button, (pressed || busy) && { opacity: 0.7 }]}
  >
    {busy ? <ActivityIndicator color={colors.white} /> : <Text style={primaryBtnText}>{text}</Text>}
  </Button>
);

const styles = StyleSheet.create({
  button: { minWidth: 78, paddingHorizontal: 18, borderRadius: radius.lg },
});
