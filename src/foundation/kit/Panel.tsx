import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { PAD, panel } from '../formStyles';
import { colors, fonts } from '../tokens';
import { Text } from './Text';

type Props = { title?: string; style?: StyleProp<ViewStyle>; children?: ReactNode };

/** A white card on a page. */
export function Panel({ title, style, children }: Props) {
  return (
    <View style={[panel, styles.panel, style]}>
      {!!title && (
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { padding: PAD },
  title: { marginBottom: 10, fontFamily: fonts.bodyBold, fontSize: 14.5, color: colors.text },
});
