import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Monogram } from '../../foundation/kit/Monogram';
import { Text } from '../../foundation/kit/Text';
import { detailStyles } from './detailStyles';

/** A staff member who works on the order, with their initial, name and a note. */
export const OrderStaffRow = ({
  name,
  note,
  children,
}: {
  name: string;
  note: string;
  children?: ReactNode;
}) => (
  <View style={detailStyles.row}>
    <Monogram soft letters={[...name][0]?.toUpperCase() ?? ''} />
    <View style={styles.who}>
      <Text style={detailStyles.strong}>{name}</Text>
      <Text style={detailStyles.caption}>{note}</Text>
    </View>
    {children}
  </View>
);

const styles = StyleSheet.create({
  who: { flex: 1 },
});
