/*
 * Shows a stepper for the number of packs or portions beside a box for a bargained rate. The form
 * belongs to the parent: each edit hands a complete new form to onChange, and the screen follows
 * once that form comes back as a prop. Only whether the rate box is open is remembered here.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, Text, TextInput, View } from 'react-native';
import { noFocusRing } from '../../foundation/formStyles';
import { Stepper } from '../../foundation/kit/Stepper';
import { unitSuffix } from '../../foundation/labels';
import { colors, fonts, spacing } from '../../foundation/tokens';
import type { Choice } from '../pricing';
import { type OptionForm, rateText } from './optionForm';

/**
 * Edits are spread over the form of the current render, so the parent must pass the changed form
 * back before the next edit builds on it.
 */
type Props = { form: OptionForm; choice: Choice; onChange: (form: OptionForm) => void };

/** How many packs or portions, and the rate when the customer bargains. */
export function CountAndRate({ form, choice, onChange }: Props) {
  // Decides just which box is drawn; the rate itself is in form.customRate.
  const [isOpen, setOpen] = useState(false);
  // The grade gives the standard rate, shown in the closed box and as the placeholder in the open
  // one. For goods that are counted, price_per_kg holds the price of one unit.
  const { product, grade } = choice;
  return (
    <View style={styles.row}>
      <View style={styles.column}>
        <Text style={styles.label}>Quantity</Text>
        <Stepper
          value={form.count}
          what="packs or portions"
          stopsAtOne
          onStep={(step) => onChange({ ...form, count: form.count + step })}
        />
      </View>
      <View style={[styles.column, styles.wide]}>
        <View style={styles.head}>
          <Text style={styles.label} numberOfLines={1}>
            Rate Negotiation
          </Text>
          <Pressable
            accessibilityRole="button"
            hitSlop={12}
            onPress={() => {
              // isOpen keeps its value from before this press until the next render, so the check
              // below still sees the old state.
              setOpen(!isOpen);
              // Closing also empties the rate; otherwise a bargained rate would stay in the form
              // with no field showing it.
              if (isOpen) onChange({ ...form, customRate: '' });
            }}
          >
            <Text style={styles.toggle}>{isOpen ? 'Reset' : '⚡ Custom Rate'}</Text>
          </Pressable>
        </View>
        {isOpen ? (
          <View style={[styles.box, styles.boxOpen]}>
            <Text style={styles.affix}>₹</Text>
            <TextInput
              accessibilityLabel="Custom rate"
              style={styles.input}
              value={form.customRate}
              onChangeText={(customRate) => onChange({ ...form, customRate })}
              keyboardType="numeric"
              autoFocus
              placeholder={String(grade.price_per_kg)}
              placeholderTextColor={colors.textFaint}
            />
            <Text style={styles.affix} numberOfLines={1}>
              /{unitSuffix(product.unit, product.is_weight)}
            </Text>
          </View>
        ) : (
          <View style={styles.box}>
            <Text style={styles.standard} numberOfLines={1}>
              Standard: {rateText(product, grade.price_per_kg)}
            </Text>
          </View>
        )}
      </View>
    </View>
  );
}

/**
 * Both boxes are 44 high, so opening the field does not move the sheet. A long unit is cut at 64
 * wide to leave room for typing.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: spacing.lg },
  column: { gap: 6 },
  wide: { flex: 1 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 4 },
  label: { flexShrink: 1, fontFamily: fonts.bodyMedium, fontSize: 12, color: colors.textMuted },
  toggle: { fontFamily: fonts.bodyBold, fontSize: 12, color: colors.primary },
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 44,
    paddingHorizontal: 12,
    borderRadius: 12,
    backgroundColor: colors.surfaceMuted,
  },
  boxOpen: { backgroundColor: colors.surface, borderWidth: 1.5, borderColor: colors.primary },
  standard: { fontFamily: fonts.bodyMedium, fontSize: 12.5, color: colors.textSecondary },
  affix: { maxWidth: 64, fontFamily: fonts.bodySemi, fontSize: 13.5, color: colors.textMuted },
  input: {
    flex: 1,
    minWidth: 0,
    height: '100%',
    padding: 0,
    ...noFocusRing,
    fontFamily: fonts.displayBold,
    fontSize: 16,
    color: colors.text,
  },
});
