import { ScrollView, StyleSheet, View } from 'react-native';
import { centeredColumn } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Hint } from '../../foundation/kit/Hint';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { OutdatedStrip } from '../../foundation/kit/OutdatedStrip';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { STOCK_DIRECTIONS } from './stockDirections';
import type { StockMove } from './factoryStock';
import { goodsText } from './stockLabel';

type Props = { moves: StockMove[] | undefined; error: string; onRetry?: () => void };

/** The latest movements of stock between the shop and the factory. */
export function MoveLog({ moves, error, onRetry }: Props) {
  if (!moves)
    return <LoadingOrFailedState title="Movement load nahi hue" problem={error} onRetry={onRetry} />;
  if (!moves.length) return <EmptyState icon="repeat" text="Abhi koi movement nahi." />;
  return (
    <ScrollView contentContainerStyle={styles.list}>
      {!!error && onRetry && <OutdatedStrip error={error} onRetry={onRetry} />}
      {moves.map(({ id, direction, at, staff, items }) => {
        const way = STOCK_DIRECTIONS[direction === 'to_factory' ? 'to_factory' : 'to_shop'];
        return (
          <Panel key={id}>
            <View style={styles.head}>
              <Text style={[styles.way, { color: way.color }]}>{way.text}</Text>
              <Hint text={joinWithDots(at.slice(5, 16).replace('T', ' '), staff)} />
            </View>
            <Text style={styles.items}>{goodsText(items)}</Text>
          </Panel>
        );
      })}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  list: { ...centeredColumn(840), gap: 10, padding: SCREEN_X },
  head: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: 6 },
  way: type.name,
  items: { marginTop: 6, ...type.textSmall, color: colors.text },
});
