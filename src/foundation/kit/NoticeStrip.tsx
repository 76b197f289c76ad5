import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors, SCREEN_X, type } from '../look/tokens';
import { Icon } from './Icon';
import { Text } from './Text';

type Props = {
  text: string;
  /** For good news: green, with a check mark. */
  isGood?: boolean;
  /** Buttons that act on the notice. */
  children?: ReactNode;
};

/** A notice about the whole page, across its full width. */
export const NoticeStrip = ({ text, isGood = false, children }: Props) => (
  <View accessibilityRole="alert" style={[styles.strip, isGood && styles.good]}>
    {isGood && <Icon name="check" size={16} color={colors.coGreenStrong} />}
    <Text style={[styles.text, isGood && { color: colors.coGreenStrong }]}>{text}</Text>
    {children}
  </View>
);

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 8,
    backgroundColor: colors.warningSoft,
  },
  good: { backgroundColor: colors.coGreenSoft },
  text: { flex: 1, ...type.textSmall, color: colors.text },
});
