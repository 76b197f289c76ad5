import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { FitText } from '../../foundation/kit/FitText';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';

export type Figure = { title: string; text: string; hint: string; color?: string };

type Props = { left: Figure; right: Figure; children?: ReactNode };

/** The two main facts about a scanned item, large enough to read at arm's length. */
export const FoundFigures = ({ left, right, children }: Props) => (
  <Panel style={styles.panel}>
    <View style={styles.sides}>
      {[left, right].map(({ title, text, hint, color = colors.textMuted }) => (
        <View key={title} style={styles.side}>
          <Text style={styles.title}>{title}</Text>
          <FitText text={text} size={26} smallest={15} style={styles.text} />
          <Text style={[styles.hint, { color }]}>{hint}</Text>
        </View>
      ))}
    </View>
    {children}
  </Panel>
);

const styles = StyleSheet.create({
  panel: { gap: 12 },
  sides: { flexDirection: 'row', gap: 12 },
  side: { flex: 1, gap: 2 },
  title: { ...type.labelStrong, color: colors.textMuted },
  text: { ...type.strongFigure, color: colors.text },
  hint: type.name,
});
