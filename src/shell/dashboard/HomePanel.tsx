import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { PAD, panel } from '../../foundation/look/formStyles';
import { Icon } from '../../foundation/kit/Icon';
import { StateBadge } from '../../foundation/kit/StateBadge';
import { Text } from '../../foundation/kit/Text';
import { colors, spacing, type } from '../../foundation/look/tokens';
import { Press } from './Press';

type Props = {
  title: string;
  badge?: string;
  /** The badge's text colour. Its background is a light tint of it. */
  badgeTone?: string;
  link?: { label: string; onPress: () => void };
  children: ReactNode;
};

/** A section with a title on the owner's home page. */
export function HomePanel({ title, badge, badgeTone = colors.primary, link, children }: Props) {
  return (
    <View style={[panel, styles.panel]}>
      <View style={styles.head}>
        <View style={styles.words}>
          <Text accessibilityRole="header" style={styles.title}>
            {title}
          </Text>
          {badge && <StateBadge text={badge} tone={badgeTone} />}
        </View>
        {link && (
          <Press onPress={link.onPress} style={styles.link}>
            <Text style={styles.linkText}>{link.label}</Text>
            <Icon name="chevron-right" size={15} color={colors.primary} />
          </Press>
        )}
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { flexGrow: 1, gap: spacing.md, padding: PAD },
  head: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm, minHeight: 24 },
  words: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8, rowGap: 4 },
  title: { ...type.heading, color: colors.text },
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 2,
    minHeight: 40,
    marginVertical: -8,
    paddingLeft: spacing.sm,
  },
  linkText: { ...type.labelStrong, color: colors.primary },
});
