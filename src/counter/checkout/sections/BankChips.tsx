import { Pressable, StyleSheet } from 'react-native';
import { PAD } from '../../../foundation/look/formStyles';
import { Icon } from '../../../foundation/kit/Icon';
import { ScrollRow, useScrollSelectedIntoView } from '../../../foundation/kit/ScrollRow';
import { Text } from '../../../foundation/kit/Text';
import { colors } from '../../../foundation/look/tokens';
import { haptics } from '../../../platform/haptics';
import { selectedUpiBank } from '../checkoutMoney';
import { checkoutStyles } from '../checkoutStyles';
import type { Checkout } from '../useCheckout';

/** Chooses the account that a UPI payment goes to. */
export function BankChips({ checkout: { state, dispatch, banks } }: { checkout: Checkout }) {
  const chosen = selectedUpiBank(banks, state.bankId);
  return (
    <ScrollRow style={styles.banks} contentContainerStyle={styles.bankList}>
      {banks.map(({ id, bank_name }) => (
        <BankChip
          key={id}
          name={bank_name}
          on={id === chosen?.id}
          onPress={() => {
            haptics.light();
            dispatch({ type: 'typed', field: 'bankId', value: id });
          }}
        />
      ))}
    </ScrollRow>
  );
}

/** Scrolls into view if it is selected, because the account of the last sale may be off-screen. */
function BankChip({ name, on, onPress }: { name: string; on: boolean; onPress: () => void }) {
  const part = useScrollSelectedIntoView(on);
  return (
    <Pressable
      ref={part}
      accessibilityRole="radio"
      aria-checked={on}
      onPress={onPress}
      style={[checkoutStyles.chip, checkoutStyles.row, on && checkoutStyles.chipOn]}
    >
      <Icon name="credit-card" size={14} color={on ? colors.coGreenStrong : colors.coMuted} />
      <Text style={[checkoutStyles.chipText, on && checkoutStyles.chipTextOn]}>{name}</Text>
      {on && <Icon name="check" size={14} color={colors.coGreenStrong} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  // The row runs to the card's edges, where a cut-off chip shows that there are more.
  banks: { marginHorizontal: -PAD },
  bankList: { gap: 8, paddingHorizontal: PAD },
});
