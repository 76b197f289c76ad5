import { Pressable, StyleSheet, View } from 'react-native';
import type { FeatherName } from '../../foundation/kit/Icon';
import { colors, elevation, radius } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import { MenuRow } from '../MenuRow';

export type MenuItem = { icon: FeatherName; text: string; isDanger?: boolean; onPress: () => void };

type Props = { items: MenuItem[]; onClose: () => void };

/** Height of the chat header, below which the menu opens. */
const HEADER_HEIGHT = 54;

/** Popup menu with actions for the whole chat. */
export const ChatMenu = ({ items, onClose }: Props) => (
  <View style={StyleSheet.absoluteFill}>
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Close the menu"
      style={StyleSheet.absoluteFill}
      onPress={onClose}
    />
    <View accessibilityRole="menu" style={[styles.card, { top: useInsets().top + HEADER_HEIGHT }]}>
      {items.map(({ icon, text, isDanger, onPress }) => (
        <MenuRow
          key={text}
          icon={icon}
          text={text}
          {...(isDanger && { color: colors.danger, iconColor: colors.danger })}
          onPress={() => {
            onClose();
            onPress();
          }}
        />
      ))}
    </View>
  </View>
);

const styles = StyleSheet.create({
  card: {
    ...elevation.md,
    position: 'absolute',
    right: 10,
    minWidth: 230,
    maxWidth: '86%',
    paddingVertical: 6,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
});
