/*
 * Draws one ranked list of ads as a panel, with a picture, a name with its reason, and the cost
 * with the results in each row. It does no sorting or loading of its own: the rows arrive ready,
 * and the caller picks the title and the colour that tell a good list from a bad one.
 */
import { StyleSheet, View } from 'react-native';
import { Hint } from '../../foundation/kit/Hint';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';
import type { AdLeader } from '../campaigns/liveAds';
import { count, rupeesOrDash } from '../kit/adLabels';
import { PlatformDot } from '../kit/PlatformDot';

type Props = {
  title: string;
  sub: string;
  /**
   * Must be in order of importance, because the rows after the first `MAX_ROWS` are cut off
   * without a notice.
   */
  rows: AdLeader[];
  /** The text colour of the costs. */
  color: string;
};

const MAX_ROWS = 6;

/** Lists the best or the worst ads, in the order of the ads service. */
export const LeaderPanel = ({ title, sub, rows, color }: Props) => (
  <Panel title={title} sub={sub}>
    {!rows.length && <Hint text="Abhi kuch nahi." />}
    {rows.slice(0, MAX_ROWS).map((row) => (
      <View key={`${row.platform} ${row.id}`} style={styles.row}>
        <View style={styles.picture}>
          {row.thumb ? <Photo url={row.thumb} /> : <PlatformDot platform={row.platform} />}
        </View>
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>
            {row.name}
          </Text>
          <Text numberOfLines={2} style={styles.small}>
            {row.reason}
          </Text>
        </View>
        <View style={styles.figures}>
          <Text style={[styles.spend, { color }]}>{rupeesOrDash(row.spend)}</Text>
          <Text style={styles.small}>
            {row.results ? `${count(row.results)} ${row.resultLabel}` : 'no result'}
          </Text>
        </View>
      </View>
    ))}
  </Panel>
);

/**
 * `texts` takes the width that the picture and the figures leave. The 40% limit on `figures` stops
 * a long result label from squeezing the name out. `spend` has no colour here because the panel's
 * `color` is added in the row.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 8 },
  picture: {
    width: 42,
    height: 42,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.field,
    backgroundColor: colors.surfaceMuted,
    overflow: 'hidden',
  },
  texts: { flex: 1, gap: 1 },
  name: { ...type.labelStrong, color: colors.text },
  small: { ...type.label, color: colors.textMuted },
  figures: { alignItems: 'flex-end', maxWidth: '40%' },
  spend: type.amount,
});
