import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { PAD, panel } from '../look/formStyles';
import { colors, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  title?: string;
  /** Shown at the right of the title, or below it if there is no room. */
  aside?: ReactNode;
  /** A subtitle in small letters. */
  sub?: string;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/** A white card on a page. */
export function Panel({ title, aside, sub, style, children }: Props) {
  return (
    <View style={[panel, styles.panel, style]}>
      {!!title && (
        <View style={styles.head}>
          <Text accessibilityRole="header" style={styles.title}>
            {title}
          </Text>
          {aside}
        </View>
      )}
      {!!sub && <Text style={styles.sub}>{sub}</Text>}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { padding: PAD },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    marginBottom: 10,
  },
  title: { ...type.heading, color: colors.text },
  sub: { marginTop: -6, marginBottom: 12, ...type.label, color: colors.textMuted },
});
