import { ActivityIndicator, StyleSheet } from 'react-native';
import { Button } from '../foundation/kit/Button';
import { colors, radius } from '../foundation/look/tokens';
import { BigText, RINGING_SCALE } from './BigText';

type Props = {
  text: string;
  /** Colour of the card's main button. Without it the button is a smaller grey one. */
  fill?: string;
  busy?: boolean;
  disabled?: boolean;
  onPress: () => void;
};

/** A large button for a ringing card. */
export function RingButton({ text, fill, busy = false, disabled = false, onPress }: Props) {
  return (
    <Button
      label={text}
      busy={busy}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        { minHeight: 74 * RINGING_SCALE, backgroundColor: fill ?? colors.surfaceMuted },
        fill ? styles.main : { paddingHorizontal: 14 * RINGING_SCALE },
        (pressed || disabled) && styles.dim,
      ]}
    >
      {busy ? (
        <ActivityIndicator size="large" color={colors.white} />
      ) : (
        <BigText
          size={fill ? 25 : 17}
          face="bodyBold"
          color={fill ? colors.white : colors.textSecondary}
          style={styles.text}
        >
          {text}
        </BigText>
      )}
    </Button>
  );
}

const styles = StyleSheet.create({
  button: { alignItems: 'center', justifyContent: 'center', padding: 8, borderRadius: radius.md },
  // On phones that are 320 wide, "Accept" would be broken. There it moves to a line of its own.
  main: { flexGrow: 1, flexShrink: 1, minWidth: 110 },
  dim: { opacity: 0.5 },
  text: { textAlign: 'center' },
});
