import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Hint } from '../../foundation/kit/Hint';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';

type Props = { title: string; text: string; children: ReactNode };

/** The heading of a tab, with the buttons that add to its list. */
export const TabHead = ({ title, text, children }: Props) => (
  <View style={styles.head}>
    <View style={styles.texts}>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      <Hint text={text} />
    </View>
    {children}
  </View>
);

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  texts: { flex: 1, gap: 2 },
  title: { ...type.heading, color: colors.text },
});
