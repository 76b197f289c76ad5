import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** Fields or buttons in one row, all of the same width. */
export const SideBySide = ({ children }: { children: ReactNode }) => (
  <View style={styles.line}>
    {Children.map(children, (child) => child && <View style={styles.part}>{child}</View>)}
  </View>
);

const styles = StyleSheet.create({
  // Aligns the fields even if one of them has a longer label.
  line: { flexDirection: 'row', alignItems: 'flex-end', gap: 10 },
  part: { flex: 1, minWidth: 0 },
});
