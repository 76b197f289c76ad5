import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../../foundation/kit/Icon';
import { IconButton } from '../../../foundation/kit/IconButton';
import { Panel } from '../../../foundation/kit/Panel';
import { Switch } from '../../../foundation/kit/Switch';
import { Text } from '../../../foundation/kit/Text';
import { rupees } from '../../../foundation/texts/amounts';
import { readPercent } from '../../../foundation/texts/typedInput';
import { colors, radius, type } from '../../../foundation/look/tokens';
import { haptics } from '../../../platform/haptics';
import { checkoutStyles } from '../checkoutStyles';
import { ChoiceChip } from '../ChoiceChip';
import { MoneyInput } from '../MoneyInput';
import type { Checkout } from '../useCheckout';

const MODES = [
  { mode: 'amount', text: '₹ Flat (Rupees)', sign: '₹', chips: [10, 20, 50, 100, 200] },
  { mode: 'percent', text: '% Percentage', sign: '%', chips: [2, 5, 10, 15, 20] },
] as const;

export function DiscountSection({ checkout: { state, dispatch, money } }: { checkout: Checkout }) {
  const { discountMode: mode, discount } = state;
  const [isOpen, setOpen] = useState(discount !== '');
  const { sign, chips } = MODES.find((one) => one.mode === mode) ?? MODES[0];
  const setDiscount = (value: string): void => {
    // "5%" switches to per cent.
    if (value.includes('%')) dispatch({ type: 'discountModeChosen', mode: 'percent' });
    dispatch({ type: 'typed', field: 'discount', value });
  };
  const up = money.roundOff > 0;
  return (
    <Panel>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Discount & Round Off"
        aria-expanded={isOpen}
        onPress={() => {
          haptics.selection();
          setOpen(!isOpen);
        }}
        style={[checkoutStyles.spread, styles.head]}
      >
        <View style={[checkoutStyles.row, styles.title]}>
          <Icon name="tag" size={16} color={colors.coGreenStrong} />
          <Text style={checkoutStyles.heading}>Discount & Round Off</Text>
        </View>
        <View style={checkoutStyles.row}>
          {money.billDiscount > 0 ? (
            <Text style={[styles.badge, styles.less]}>- {rupees(money.billDiscount)}</Text>
          ) : (
            !isOpen && <Text style={checkoutStyles.label}>{state.roundOff ? 'Round off on' : 'Add'}</Text>
          )}
          <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color={colors.textMuted} />
        </View>
      </Pressable>

      {isOpen && (
        <View style={styles.body}>
          <View accessibilityRole="tablist" style={styles.tabs}>
            {MODES.map((one) => (
              <Pressable
                key={one.mode}
                accessibilityRole="tab"
                aria-selected={mode === one.mode}
                onPress={() => {
                  haptics.selection();
                  dispatch({ type: 'discountModeChosen', mode: one.mode });
                }}
                style={[styles.tab, mode === one.mode && styles.tabOn]}
              >
                <Text style={[checkoutStyles.chipText, mode === one.mode && { color: colors.coInk }]}>
                  {one.text}
                </Text>
              </Pressable>
            ))}
          </View>
          <View style={checkoutStyles.row}>
            <MoneyInput
              label="Discount"
              sign={sign}
              reads={readPercent}
              value={discount}
              onChange={setDiscount}
              style={{ flex: 1 }}
            />
            {discount !== '' && discount !== '0' && (
              <IconButton
                icon="x"
                label="Clear discount"
                onPress={() => {
                  haptics.selection();
                  setDiscount('');
                }}
              />
            )}
          </View>
          <View style={checkoutStyles.wrap}>
            {chips.map((chip) => {
              const on = discount === String(chip);
              return (
                <ChoiceChip
                  key={chip}
                  text={mode === 'amount' ? `₹${chip}` : `${chip}%`}
                  on={on}
                  onPress={() => setDiscount(on ? '' : String(chip))}
                />
              );
            })}
          </View>
          <View style={styles.divider} />
          <View style={checkoutStyles.spread}>
            <View style={{ flex: 1, gap: 2 }}>
              <View style={checkoutStyles.row}>
                <Text style={checkoutStyles.heading}>Round Off to ₹</Text>
                {money.roundOff !== 0 && (
                  <Text style={[styles.badge, up ? styles.more : styles.less]}>
                    {up ? '+' : '-'}₹{Math.abs(money.roundOff).toFixed(2)}
                  </Text>
                )}
              </View>
              <Text style={checkoutStyles.label}>
                {state.roundOff
                  ? `Auto-rounded to clean whole rupee (${rupees(money.billTotal)})`
                  : 'Exact paise retained (no rounding)'}
              </Text>
            </View>
            <Switch
              label="Round Off to ₹"
              on={state.roundOff}
              color={colors.coGreenStrong}
              onChange={(value) => dispatch({ type: 'typed', field: 'roundOff', value })}
            />
          </View>
        </View>
      )}
    </Panel>
  );
}

const styles = StyleSheet.create({
  head: { minHeight: 28 },
  title: { flexShrink: 1 },
  body: { marginTop: 14, gap: 12 },
  tabs: { flexDirection: 'row', padding: 3, borderRadius: radius.sm, backgroundColor: colors.coLine },
  tab: { flex: 1, minHeight: 40, alignItems: 'center', justifyContent: 'center', borderRadius: radius.field },
  tabOn: { backgroundColor: colors.surface },
  divider: { height: 1, backgroundColor: colors.border },
  badge: {
    overflow: 'hidden',
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: radius.field,
    ...type.count,
  },
  less: { color: colors.coGreenStrong, backgroundColor: colors.coGreenSoft },
  more: { color: colors.coDue, backgroundColor: colors.warningGround },
});
