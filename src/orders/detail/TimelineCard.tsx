import { StyleSheet, View } from 'react-native';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { fmtDate } from '../../foundation/texts/time';
import { colors, type } from '../../foundation/look/tokens';
import type { OrderDetail } from '../ordersClient';
import { detailStyles } from './detailStyles';

export const TimelineCard = ({ timeline }: Pick<OrderDetail, 'timeline'>) => (
  <Panel title="Timeline Activity">
    {timeline.map(({ id, status, note, created_at }) => (
      <View key={id} style={styles.entry}>
        <View style={styles.dot} />
        <View style={styles.what}>
          <Text style={styles.status}>{(status || 'update').toUpperCase()}</Text>
          {!!note && <Text style={detailStyles.text}>{note}</Text>}
          <Text style={detailStyles.caption}>{fmtDate(created_at)}</Text>
        </View>
      </View>
    ))}
  </Panel>
);

const styles = StyleSheet.create({
  entry: { flexDirection: 'row', gap: 12, paddingVertical: 6 },
  dot: { width: 10, height: 10, marginTop: 5, borderRadius: 5, backgroundColor: colors.primary },
  what: { flex: 1 },
  status: { ...type.button, color: colors.text },
});
