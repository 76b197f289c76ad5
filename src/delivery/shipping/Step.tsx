import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { legible } from '../../foundation/look/tablet';
import { colors, type } from '../../foundation/look/tokens';

type Props = { number: number; title: string; children: ReactNode };

/** One of the steps in which a form is filled in. */
export const Step = ({ number, title, children }: Props) => (
  <Panel style={styles.step}>
    <View style={styles.head}>
      <View aria-hidden style={styles.disc}>
        <Text style={styles.number}>{number}</Text>
      </View>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
    </View>
    {children}
  </Panel>
);

const SIZE = legible(24);

const styles = StyleSheet.create({
  step: { gap: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  disc: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SIZE / 2,
    backgroundColor: colors.primarySoft,
  },
  number: { ...type.count, color: colors.primary },
  title: { ...type.heading, color: colors.text },
});
