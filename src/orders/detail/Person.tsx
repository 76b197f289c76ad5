import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { colors, fonts } from '../../foundation/tokens';
import { detailStyles } from './detailStyles';

/** Somebody who works on the order, by initial and name. */
export const Person = ({ name, note, children }: { name: string; note: string; children?: ReactNode }) => (
  <View style={detailStyles.row}>
    <View style={styles.circle}>
      <Text style={styles.initial}>{[...name][0]?.toUpperCase()}</Text>
    </View>
    <View style={styles.who}>
      <Text style={detailStyles.strong}>{name}</Text>
      <Text style={detailStyles.caption}>{note}</Text>
    </View>
    {children}
  </View>
);

const styles = StyleSheet.create({
  circle: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primarySoft,
  },
  initial: { fontFamily: fonts.bodyBold, fontSize: 18, color: colors.primary },
  who: { flex: 1 },
});
