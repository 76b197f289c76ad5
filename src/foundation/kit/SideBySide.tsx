import { Children, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useWordRoom } from '../look/useWordRoom';

/** Fields or buttons in one row, all of the same width. With large letters there may be fewer in a row. */
export function SideBySide({ children }: { children: ReactNode }) {
  const room = useWordRoom();
  return (
    <View style={styles.line}>
      {Children.map(children, (child) => child && <View style={[styles.part, room]}>{child}</View>)}
    </View>
  );
}

const styles = StyleSheet.create({
  // Aligns the fields even if one of them has a longer label.
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', gap: 10 },
  part: { flex: 1, minWidth: 0 },
});
