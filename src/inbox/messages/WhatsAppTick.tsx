import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { colors } from '../../foundation/tokens';

type Props = { status?: string; size?: number; isFloatingOnMedia?: boolean };

const MARKS: Record<string, { name: string; says: string; smaller: number; color?: string } | undefined> = {
  read: { name: 'check-all', says: 'Read', smaller: 0, color: '#53BDEB' },
  delivered: { name: 'check-all', says: 'Delivered', smaller: 0 },
  sent: { name: 'check', says: 'Sent', smaller: 1 },
  failed: { name: 'alert-circle-outline', says: 'Not sent', smaller: 3, color: colors.danger },
};
const WAITING = { name: 'clock-outline', says: 'Waiting to be sent', smaller: 3, color: undefined };

/** How far a message of the shop has come. */
export function WhatsAppTick({ status = 'pending', size = 15, isFloatingOnMedia = false }: Props) {
  const { name, says, smaller, color } = MARKS[status.toLowerCase()] ?? WAITING;
  const neutral = isFloatingOnMedia ? '#FFFFFF' : '#8696A0';
  return (
    <View accessible accessibilityRole="image" accessibilityLabel={says} style={styles.mark}>
      <Icon set="mci" name={name} size={size - smaller} color={color ?? neutral} />
    </View>
  );
}

const styles = StyleSheet.create({ mark: { marginLeft: 3 } });
