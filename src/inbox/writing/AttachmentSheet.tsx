import { useEffect } from 'react';
import { Dimensions, Keyboard, Pressable, ScrollView, StyleSheet, View } from 'react-native';
import type { FeatherName } from '../../foundation/kit/Icon';
import { Modal } from '../../foundation/kit/Modal';
import { POP_IN } from '../../foundation/look/motion';
import { colors, elevation, radius } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import { haptics } from '../../platform/haptics';
import { AnimatedView } from '../../platform/AnimatedView';
import { MenuRow } from '../MenuRow';

export type AttachmentKey =
  | 'document'
  | 'gallery'
  | 'camera'
  | 'quick_actions'
  | 'catalog'
  | 'category_catalog'
  | 'order'
  | 'payment'
  | 'location'
  | 'snippets';

type Entry = { key: AttachmentKey; label: string; icon: FeatherName; color: string };

type Props = { visible: boolean; onSelect: (key: AttachmentKey) => void; onClose: () => void };

/** Groups are separated by a line. */
const GROUPS: Entry[][] = [
  [
    { key: 'document', label: 'Photo as File', icon: 'file-text', color: colors.violet },
    { key: 'gallery', label: 'Photos & videos', icon: 'image', color: colors.primary },
    { key: 'camera', label: 'Camera', icon: 'camera', color: '#DB2777' },
    { key: 'quick_actions', label: 'Shop Info, Bill & Ledger', icon: 'info', color: '#0891B2' },
  ],
  [
    { key: 'catalog', label: 'Single Product', icon: 'shopping-bag', color: '#EA580C' },
    { key: 'category_catalog', label: 'Category Catalog', icon: 'grid', color: '#9333EA' },
    { key: 'order', label: 'Create Order Draft', icon: 'shopping-cart', color: colors.success },
    { key: 'payment', label: 'Payment QR', icon: 'dollar-sign', color: colors.go },
  ],
  [
    { key: 'location', label: 'Share Shop Location', icon: 'map-pin', color: colors.danger },
    { key: 'snippets', label: 'Quick Replies', icon: 'zap', color: colors.warning },
  ],
];

/** Menu of everything that can be sent besides text. */
export const AttachmentSheet = ({ visible, ...menu }: Props) => (
  <Modal
    visible={visible}
    transparent
    animationType="none"
    avoidKeyboard={false}
    onRequestClose={menu.onClose}
  >
    <Menu {...menu} />
  </Modal>
);

function Menu({ onSelect, onClose }: Omit<Props, 'visible'>) {
  const insets = useInsets();
  useEffect(() => Keyboard.dismiss(), []);
  return (
    <View
      style={[styles.page, { paddingTop: insets.top + 8, paddingBottom: 58 + Math.max(insets.bottom, 8) }]}
    >
      <Pressable
        aria-hidden
        focusable={false}
        onPress={onClose}
        style={[StyleSheet.absoluteFill, styles.veil]}
      />
      <AnimatedView accessibilityRole="menu" style={[styles.card, POP_IN]}>
        <ScrollView>
          {GROUPS.map((group, place) => (
            <View key={group[0]?.key} style={place > 0 && styles.group}>
              {group.map(({ key, label, icon, color }) => (
                <MenuRow
                  key={key}
                  icon={icon}
                  text={label}
                  iconColor={color}
                  onPress={() => {
                    haptics.light();
                    onClose();
                    onSelect(key);
                  }}
                />
              ))}
            </View>
          ))}
        </ScrollView>
      </AnimatedView>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'flex-end', paddingLeft: 14 },
  veil: { backgroundColor: colors.backdrop },
  card: {
    ...elevation.md,
    flexShrink: 1,
    width: Math.min(250, Dimensions.get('window').width * 0.68),
    paddingVertical: 6,
    borderRadius: radius.md,
    backgroundColor: colors.surface,
  },
  group: { marginTop: 5, paddingTop: 5, borderTopWidth: 1, borderTopColor: colors.border },
});
