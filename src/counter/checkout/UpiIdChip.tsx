import { useEffect, useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { clipboard } from '../../platform/clipboard';
import { haptics } from '../../platform/haptics';

/**
 * The UPI id that a payment goes to. A tap copies it. Pass the id as `key` too, to reset "copied" when it
 * changes.
 */
export function UpiIdChip({ upiId, prefix = '' }: { upiId: string; prefix?: string }) {
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), 2000);
    return () => clearTimeout(timer);
  }, [copied]);

  async function copyVpa(): Promise<void> {
    await clipboard.copy(upiId);
    haptics.success();
    setCopied(true);
  }
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Copy ${upiId}`}
      hitSlop={8}
      onPress={() => void copyVpa().catch(haptics.error)}
      style={styles.chip}
    >
      <Text numberOfLines={1} style={styles.text}>
        {prefix}
        {upiId}
      </Text>
      <Icon name={copied ? 'check' : 'copy'} size={13} color={copied ? colors.coGreen : colors.coMuted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: '100%',
    minHeight: 30,
    paddingHorizontal: 11,
    borderRadius: 15,
    backgroundColor: colors.surface,
  },
  text: { flexShrink: 1, ...type.tag, color: colors.coMuted },
});
