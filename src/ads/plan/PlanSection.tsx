import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { panel, SLATE_800 } from '../../foundation/look/formStyles';
import { Hint } from '../../foundation/kit/Hint';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { FadeIn } from '../kit/FadeIn';

type Props = {
  nth: number;
  icon: FeatherName;
  title: string;
  sub: string;
  aside?: ReactNode;
  children: ReactNode;
};

/** A numbered section of a campaign plan. */
export const PlanSection = ({ nth, icon, title, sub, aside, children }: Props) => (
  <FadeIn delay={nth * 60} style={styles.panel}>
    <View style={styles.head}>
      <View style={styles.circle}>
        <Text style={styles.number}>{nth}</Text>
      </View>
      <Icon name={icon} size={16} color={colors.textSecondary} />
      <View style={styles.texts}>
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
        <Hint text={sub} />
      </View>
      {aside}
    </View>
    {children}
  </FadeIn>
);

const styles = StyleSheet.create({
  panel: { ...panel, gap: 12, padding: 14 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  circle: {
    width: 26,
    height: 26,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 13,
    backgroundColor: SLATE_800,
  },
  number: { ...type.tag, color: colors.white },
  texts: { flex: 1 },
  title: { ...type.heading, color: colors.text },
});
