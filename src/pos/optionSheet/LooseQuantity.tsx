/*
 * Lets the counter set a loose quantity by preset, by typing it, or by typing rupees. Presets and
 * the quantity field go through withQuantity, the rupee field through withAmount, so that each
 * side is worked out from the other with the current choice. The resulting form goes up through
 * onChange, and a hint appears below when conversionHint has something to say.
 */
import { Pressable, StyleSheet, Text, TextInput, View } from 'react-native';
import { noFocusRing } from '../../foundation/formStyles';
import { Icon } from '../../foundation/kit/Icon';
import { colors, fonts, spacing } from '../../foundation/tokens';
import { haptics } from '../../platform/haptics';
import type { Choice } from '../pricing';
import { conversionHint, type OptionForm, weightText, withAmount, withQuantity } from './optionForm';
import { SectionTitle } from './SectionTitle';

/**
 * In grams, the measure in which form.quantity is kept for goods sold by weight.
 */
const GRAMS = [50, 100, 250, 500, 1000, 2000];
/**
 * In the product's own unit: with unit Box, the preset 3 reads "3 Box" and puts '3' into the form.
 */
const UNITS = [1, 2, 3, 4, 5, 10];

/**
 * Quantity and amount are kept as typed text; the choice supplies the price by which one is turned
 * into the other.
 */
type Props = { form: OptionForm; choice: Choice; onChange: (form: OptionForm) => void };

/** A weight or a count, by a preset, typed, or worked out from what the customer wants to spend. */
export function LooseQuantity({ form, choice, onChange }: Props) {
  // One flag switches presets, labels, placeholder and suffix together, so grams are never shown
  // beside a count.
  const { is_weight: isWeight, unit } = choice.product;
  // Null while quantity and amount agree. If ₹600 bought 500 g at ₹1,200 and the grade then
  // changes to ₹1,450, it reads "500g @ ₹1,450/kg = ₹725".
  const hint = conversionHint(form, choice);
  return (
    <View style={styles.section}>
      <SectionTitle
        title={isWeight ? 'Quick Weight Selection' : 'Quantity / Units'}
        subtitle={isWeight ? 'Tap preset or enter custom' : `Select number of ${unit}`}
      />
      <View style={styles.presets}>
        {(isWeight ? GRAMS : UNITS).map((preset) => {
          // Compared as text, so a typed '250' lights the preset but '250.0' does not. A quantity
          // worked out from rupees counts too: ₹200 at ₹1,200/kg gives '167' and lights none.
          const isOn = String(preset) === form.quantity;
          return (
            <Pressable
              key={preset}
              accessibilityRole="radio"
              aria-checked={isOn}
              style={[styles.preset, isOn && styles.presetOn]}
              onPress={() => {
                haptics.light();
                // Takes the same way as typing, so the rupees follow: 500 at ₹1,200/kg sets the
                // amount to '600'.
                onChange(withQuantity(form, choice, String(preset)));
              }}
            >
              <Text style={[styles.presetText, isOn && styles.presetTextOn]} numberOfLines={1}>
                {isWeight ? weightText(preset) : `${preset} ${unit}`}
              </Text>
            </Pressable>
          );
        })}
      </View>
      <View style={styles.fields}>
        <View style={styles.column}>
          <Text style={styles.label}>{isWeight ? 'Weight (Grams)' : `Quantity (${unit})`}</Text>
          <View style={styles.box}>
            <TextInput
              accessibilityLabel={isWeight ? 'Weight (Grams)' : `Quantity (${unit})`}
              style={styles.input}
              value={form.quantity}
              onChangeText={(text) => onChange(withQuantity(form, choice, text))}
              keyboardType="numeric"
              selectTextOnFocus
              placeholder={isWeight ? '250' : '1'}
              placeholderTextColor={colors.textFaint}
            />
            <Text style={styles.affix} numberOfLines={1}>
              {isWeight ? 'g' : unit}
            </Text>
          </View>
        </View>
        <Icon name="repeat" size={16} color={colors.textFaint} style={styles.swap} />
        <View style={styles.column}>
          <Text style={styles.label}>Amount (Rupees)</Text>
          <View style={styles.box}>
            <Text style={styles.affix}>₹</Text>
            <TextInput
              accessibilityLabel="Amount (Rupees)"
              style={styles.input}
              value={form.amount}
              onChangeText={(text) => onChange(withAmount(form, choice, text))}
              keyboardType="numeric"
              selectTextOnFocus
              placeholder="200"
              placeholderTextColor={colors.textFaint}
            />
          </View>
        </View>
      </View>
      {hint && <Text style={styles.hint}>{hint}</Text>}
    </View>
  );
}

/**
 * Presets stand three to a row, since a fourth at 30% does not fit. The row of fields is aligned
 * at the bottom, so the 16 high icon needs a margin of (48 - 16) / 2 = 16 to sit level with the
 * middle of the boxes. The preset's border is equally wide on and off, so choosing one shifts
 * nothing.
 */
const styles = StyleSheet.create({
  section: { gap: 10 },
  presets: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  preset: {
    flexGrow: 1,
    flexBasis: '30%',
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 12,
    borderWidth: 1.5,
    borderColor: colors.border,
  },
  presetOn: { borderColor: colors.primary, backgroundColor: colors.primary },
  presetText: { fontFamily: fonts.display, fontSize: 14.5, color: colors.text },
  presetTextOn: { color: '#FFFFFF', fontFamily: fonts.displayBold },
  fields: { flexDirection: 'row', alignItems: 'flex-end', gap: spacing.sm },
  column: { flex: 1, gap: 5 },
  label: { fontFamily: fonts.bodyMedium, fontSize: 12, color: colors.textMuted },
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 48,
    paddingHorizontal: 12,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: '#CBD5E1',
  },
  input: {
    flex: 1,
    minWidth: 0,
    height: '100%',
    padding: 0,
    ...noFocusRing,
    fontFamily: fonts.displayBold,
    fontSize: 17,
    color: colors.text,
  },
  affix: { maxWidth: 70, fontFamily: fonts.bodySemi, fontSize: 14, color: colors.textMuted },
  swap: { marginBottom: 16 },
  hint: { fontFamily: fonts.bodyMedium, fontSize: 12.5, color: colors.warning },
});
