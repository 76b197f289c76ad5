import { StyleSheet, View } from 'react-native';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { isTablet } from '../../foundation/look/tablet';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import type { Order } from '../../foundation/records/orderRecords';
import { staffLoad } from './boardRules';

type Props = {
  orders: readonly Order[];
  syncing: boolean;
  onPack: () => void;
  onDispatch: () => void;
  onFleet: () => void;
  onSync: () => void;
};

/** Buttons for packing, dispatch, the fleet map and a refresh, and how many orders each packer has. */
export function BoardTools({ orders, syncing, onPack, onDispatch, onFleet, onSync }: Props) {
  const { people, unclaimed } = staffLoad(orders);
  const tools = [
    { icon: 'package', text: 'Packing', label: 'Packing page', onPress: onPack },
    { icon: 'truck', text: 'Dispatch', label: 'Dispatch Planner', onPress: onDispatch },
    { icon: 'map', text: 'Fleet', label: 'Live Fleet Map', onPress: onFleet },
    { icon: 'refresh-cw', text: 'Sync', label: 'Refresh Orders', onPress: onSync, busy: syncing },
  ] as const;
  return (
    <View style={styles.rows}>
      <View style={styles.tools}>
        {tools.map(({ onPress, ...tool }) => (
          <SoftButton
            key={tool.text}
            {...tool}
            style={styles.tool}
            onPress={() => {
              haptics.light();
              onPress();
            }}
          />
        ))}
      </View>
      {(people.length > 0 || unclaimed > 0) && (
        <ScrollRow style={styles.load} contentContainerStyle={styles.people}>
          {people.map((person) => (
            <PackerCount key={person.name} {...person} />
          ))}
          {unclaimed > 0 && <PackerCount name="Unclaimed" orders={unclaimed} isNobody />}
        </ScrollRow>
      )}
    </View>
  );
}

type LoadProps = { name: string; orders: number; isNobody?: boolean };

const PackerCount = ({ name, orders, isNobody = false }: LoadProps) => (
  <View style={styles.person}>
    <Text numberOfLines={1} style={[styles.name, isNobody && styles.faint]}>
      {name}
    </Text>
    <Text style={[styles.number, isNobody && styles.faint]}>{orders}</Text>
  </View>
);

const styles = StyleSheet.create({
  rows: {
    flexDirection: isTablet ? 'row' : 'column',
    alignItems: isTablet ? 'center' : 'stretch',
    gap: 8,
    paddingBottom: 8,
    backgroundColor: colors.surface,
  },
  tools: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: isTablet ? 8 : 6,
    paddingLeft: SCREEN_X,
    paddingRight: isTablet ? 0 : SCREEN_X,
  },
  tool: { flexGrow: 1, minHeight: 38, paddingHorizontal: isTablet ? 10 : 4 },
  load: { flexShrink: 1 },
  people: { gap: 6, paddingLeft: isTablet ? 0 : SCREEN_X, paddingRight: SCREEN_X },
  person: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: 180,
    minHeight: 24,
    paddingHorizontal: 8,
    borderRadius: radius.xs,
    backgroundColor: colors.borderLight,
  },
  name: { flexShrink: 1, ...type.tag, color: colors.text },
  number: { ...type.count, color: colors.text },
  faint: { color: colors.textMuted },
});
