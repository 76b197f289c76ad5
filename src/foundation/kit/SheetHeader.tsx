import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors, SCREEN_X, spacing, type } from '../look/tokens';
import { useWordRoom } from '../look/useWordRoom';
import { IconButton } from './IconButton';
import { Text } from './Text';

type Props = {
  title: string;
  subtitle?: string;
  onClose: () => void;
  /** Shown at the left end. */
  picture?: ReactNode;
  /** Shown left of the closing cross. */
  children?: ReactNode;
};

/** The header of a sheet or dialog, with a closing cross. */
export const SheetHeader = ({ title, subtitle, onClose, picture, children }: Props) => (
  <View style={styles.head}>
    {picture}
    <View style={[styles.texts, useWordRoom()]}>
      <Text accessibilityRole="header" numberOfLines={2} style={styles.title}>
        {title}
      </Text>
      {!!subtitle && (
        <Text numberOfLines={2} style={styles.subtitle}>
          {subtitle}
        </Text>
      )}
    </View>
    {children}
    <IconButton icon="x" label="Close" size={40} onPress={onClose} />
  </View>
);

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: spacing.sm,
    paddingLeft: SCREEN_X,
    paddingRight: spacing.md,
    paddingVertical: spacing.md,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  texts: { flex: 1, gap: 1 },
  title: { ...type.title, color: colors.text },
  subtitle: { ...type.label, color: colors.textMuted },
});
