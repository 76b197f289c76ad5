import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { Stepper } from '../../foundation/kit/Stepper';
import { Text } from '../../foundation/kit/Text';
import { rateText, unitSuffix } from '../../foundation/texts/amounts';
import { colors, radius, spacing, type } from '../../foundation/look/tokens';
import type { ProductChoice } from '../../catalogue/pricing';
import { readRate } from '../../foundation/texts/typedInput';
import type { OptionForm } from './optionForm';

type Props = { form: OptionForm; choice: ProductChoice; onChange: (form: OptionForm) => void };

/** Fields for the number of packs or portions, and for a negotiated rate. */
export function CountAndRate({ form, choice, onChange }: Props) {
  const [isOpen, setOpen] = useState(false);
  const { product, grade } = choice;
  return (
    <View style={styles.row}>
      <View style={styles.column}>
        <Text style={styles.label}>Quantity</Text>
        <Stepper
          value={form.count}
          what="packs or portions"
          min={1}
          onStep={(step) => onChange({ ...form, count: form.count + step })}
        />
      </View>
      <View style={[styles.column, styles.wide]}>
        <View style={styles.head}>
          <Text style={styles.label}>Rate Negotiation</Text>
          <Pressable
            accessibilityRole="button"
            hitSlop={12}
            onPress={() => {
              setOpen(!isOpen);
              if (isOpen) onChange({ ...form, customRate: '' });
            }}
          >
            <Text style={styles.toggle}>{isOpen ? 'Reset' : '⚡ Custom Rate'}</Text>
          </Pressable>
        </View>
        {isOpen ? (
          <NumberBox
            label="Custom rate"
            value={form.customRate}
            onChange={(customRate) => onChange({ ...form, customRate })}
            reads={readRate}
            sign="₹"
            unit={`/${unitSuffix(product.unit, product.is_weight)}`}
            on
            autoFocus
            placeholder={String(grade.price_per_kg)}
          />
        ) : (
          <Text style={styles.standard} numberOfLines={1}>
            Standard: {rateText(product, grade.price_per_kg)}
          </Text>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  // Narrow phones break the heading of the rate into two lines.
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: spacing.lg },
  column: { gap: 6 },
  wide: { flex: 1 },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 4,
  },
  label: { flexShrink: 1, ...type.label, color: colors.textMuted },
  toggle: { ...type.tag, color: colors.primary },
  standard: {
    minHeight: 46,
    paddingHorizontal: 12,
    paddingVertical: 14,
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
    ...type.label,
    color: colors.textSecondary,
  },
});
