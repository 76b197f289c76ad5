import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { type Channel, CHANNELS } from '../channels';
import type { ChannelCount } from './chatList';

type Props = {
  value: Channel;
  counts: Record<Channel, ChannelCount>;
  onChange: (channel: Channel) => void;
};

/** A tab for each channel, with its number of chats. */
export const ChannelTabs = ({ value, counts, onChange }: Props) => (
  <View accessibilityRole="tablist" style={styles.row}>
    {CHANNELS.map(({ key, label, icon, set, color }) => {
      const on = key === value;
      const { all, unread } = counts[key];
      return (
        <Pressable
          key={key}
          accessibilityRole="tab"
          aria-selected={on}
          accessibilityLabel={`${label}, ${all} chats${unread ? `, ${unread} unread` : ''}`}
          onPress={() => {
            haptics.selection();
            onChange(key);
          }}
          style={[styles.tab, on && { borderColor: color, backgroundColor: `${color}14` }]}
        >
          <Icon name={icon} set={set} size={15} color={on ? color : colors.textMuted} />
          <TightText numberOfLines={1} style={[styles.label, on && { color, ...type.strong }]}>
            {label}
          </TightText>
          {all > 0 && (
            <Text
              style={[styles.count, (on || unread > 0) && { color: colors.white, backgroundColor: color }]}
            >
              {all}
            </Text>
          )}
        </Pressable>
      );
    })}
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    paddingVertical: 6,
    paddingHorizontal: 2,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  // Below the icon, where even the longest label fits on any phone.
  label: { ...type.labelStrong, color: colors.textSecondary },
  // On the corner, where it takes no space from the label.
  count: {
    position: 'absolute',
    top: -7,
    right: -4,
    minWidth: 20,
    paddingHorizontal: 5,
    borderRadius: radius.field,
    overflow: 'hidden',
    textAlign: 'center',
    ...type.badge,
    lineHeight: 18,
    color: colors.textSecondary,
    backgroundColor: colors.surfaceMuted,
  },
});
