import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Hint } from '../../foundation/kit/Hint';
import { Text } from '../../foundation/kit/Text';
import { useWordRoom } from '../../foundation/look/useWordRoom';
import { colors, type } from '../../foundation/look/tokens';

type Props = { title: string; text: string; children: ReactNode };

/** The heading of a tab, with the buttons that add to its list. */
export function TabHead({ title, text, children }: Props) {
  const room = useWordRoom();
  return (
    <View style={styles.head}>
      <View style={[styles.texts, room]}>
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
        <Hint text={text} />
      </View>
      <View style={styles.buttons}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 8,
  },
  texts: { flex: 1, gap: 2 },
  buttons: { flexDirection: 'row', gap: 8 },
  title: { ...type.heading, color: colors.text },
});
