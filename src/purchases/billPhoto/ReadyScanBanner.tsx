import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { IconButton } from '../../foundation/kit/IconButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import type { ScannedBill } from './scanReplies';

type Props = { bill: ScannedBill; onOpen: () => void; onDismiss: () => void };

/** Offers to open a scanned bill that did not open by itself. */
export function ReadyScanBanner({ bill: { supplier, items }, onOpen, onDismiss }: Props) {
  return (
    <View style={styles.banner}>
      <Pressable accessibilityRole="button" onPress={onOpen} style={styles.main}>
        <Icon name="file-text" size={20} color={colors.success} />
        <View style={styles.texts}>
          <Text style={styles.title}>A scanned bill is ready</Text>
          <Text numberOfLines={1} style={styles.sub}>
            {`${supplier.name || 'Supplier'} · ${items.length} items · tap to open`}
          </Text>
        </View>
      </Pressable>
      <IconButton icon="x" label="Put the scanned bill away" size={40} onPress={onDismiss} />
    </View>
  );
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingRight: 6,
    borderWidth: 1,
    borderColor: colors.success,
    borderRadius: radius.sm,
    backgroundColor: colors.successSoft,
  },
  main: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingLeft: 14,
    paddingVertical: 11,
  },
  texts: { flex: 1, gap: 1 },
  title: { ...type.name, color: colors.text },
  sub: { ...type.label, color: colors.textSecondary },
});
