import { ActivityIndicator, StyleSheet } from 'react-native';
import { Button } from '../../foundation/kit/Button';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';

type Props = { text: string; icon: FeatherName; enabled: boolean; busy: boolean; onPress: () => void };

export function SignInButton({ text, icon, enabled, busy, onPress }: Props) {
  return (
    <Button
      label={text}
      busy={busy}
      disabled={!enabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        !enabled && !busy && styles.idle,
        pressed && { backgroundColor: colors.primaryStrong },
      ]}
    >
      {busy ? (
        <ActivityIndicator color={colors.white} />
      ) : (
        <>
          <Text style={[styles.text, !enabled && styles.idleText]}>{text}</Text>
          <Icon name={icon} size={18} color={enabled ? colors.white : colors.textMuted} />
        </>
      )}
    </Button>
  );
}

const styles = StyleSheet.create({
  button: {
    height: 54,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    borderRadius: radius.sm,
    backgroundColor: colors.primary,
  },
  idle: { backgroundColor: colors.bgDeep },
  text: { ...type.heading, color: colors.white },
  idleText: { color: colors.textMuted },
});
