import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { ignoreStrayTaps } from '../../foundation/kit/strayTaps';
import { listRow } from '../../foundation/look/formStyles';
import { Text } from '../../foundation/kit/Text';
import { colors, tabularDigits, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';

type Props<Item> = {
  item: Item;
  name: string;
  sub: string;
  /** Shown at the right end. */
  amount: string;
  tone?: string;
  on: boolean;
  onPick: (item: Item) => void;
};

/** A row to choose from a long list. */
export const PickRow = memo(function PickRow<Item>({
  item,
  name,
  sub,
  amount,
  tone = colors.text,
  on,
  onPick,
}: Props<Item>) {
  return (
    <Pressable
      accessibilityRole="button"
      aria-selected={on}
      onPress={ignoreStrayTaps(() => {
        haptics.selection();
        onPick(item);
      })}
      style={({ pressed }) => [listRow, (pressed || on) && styles.on]}
    >
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        <Text numberOfLines={1} style={styles.sub}>
          {sub}
        </Text>
      </View>
      <Text style={[styles.amount, { color: tone }]}>{amount}</Text>
    </Pressable>
  );
}) as <Item>(props: Props<Item>) => React.ReactElement;

const styles = StyleSheet.create({
  on: { borderColor: colors.primary, backgroundColor: colors.primaryPale },
  words: { flex: 1, gap: 1 },
  name: { ...type.name, color: colors.text },
  sub: { ...tabularDigits, ...type.label, color: colors.textMuted },
  amount: type.qty,
});
