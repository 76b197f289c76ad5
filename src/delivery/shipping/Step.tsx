import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { RouteDisc } from '../RouteMark';

type Props = { number: number; title: string; children: ReactNode };

/** A numbered part of a long form. */
export const Step = ({ number, title, children }: Props) => (
  <Panel style={styles.step}>
    <View style={styles.head}>
      <RouteDisc color={colors.primary}>{number}</RouteDisc>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
    </View>
    {children}
  </Panel>
);

const styles = StyleSheet.create({
  step: { gap: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  title: { ...type.heading, color: colors.text },
});
