import { Pressable, StyleSheet, View } from 'react-native';
import { TIGHT_FONT_SCALE } from '../../foundation/look/tablet';
import { noFocusRing } from '../../foundation/look/formStyles';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { TextInput } from '../../foundation/kit/TextInput';
import { useNumberText } from '../../foundation/kit/useNumberText';
import { readAmount, valueOr } from '../../foundation/texts/typedInput';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { checkoutStyles } from '../checkout/checkoutStyles';

const PRESETS = [0, 20, 30, 50, 100];

type Props = { charge: number; onChange: (charge: number) => void };

/** The bill's packing charge: one of the usual amounts, or any other typed in. */
export function PackingChargeRow({ charge, onChange }: Props) {
  const isOther = !PRESETS.includes(charge);
  const other = useNumberText(charge, isOther ? String(charge) : '', readAmount);
  const isCustom = other.isTyping || isOther;
  return (
    <View style={styles.row}>
      <Text style={checkoutStyles.label}>Packing</Text>
      <View style={styles.choices}>
        {PRESETS.map((preset) => {
          const on = !isCustom && preset === charge;
          return (
            <Pressable
              key={preset}
              accessibilityRole="button"
              accessibilityLabel={`Packing ₹${preset}`}
              aria-selected={on}
              onPress={() => {
                haptics.selection();
                other.drop();
                onChange(preset);
              }}
              style={[styles.chip, on && styles.chipOn]}
            >
              <TightText style={[styles.text, on && { color: colors.white }]}>{preset}</TightText>
            </Pressable>
          );
        })}
        <View style={[styles.chip, styles.custom, isCustom && styles.customOn]}>
          <TightText style={styles.text}>₹</TightText>
          <TextInput
            accessibilityLabel="Other packing charge"
            value={other.text}
            reads={readAmount}
            onChangeText={(text) => {
              other.type(text);
              onChange(valueOr(readAmount(text), 0));
            }}
            onFocus={() => other.type(other.text)}
            onBlur={other.onBlur}
            placeholder="__"
            placeholderTextColor={colors.textFaint}
            selectTextOnFocus
            maxFontSizeMultiplier={TIGHT_FONT_SCALE}
            style={[styles.text, styles.input]}
          />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  choices: { flex: 1, flexDirection: 'row', gap: 4 },
  chip: {
    flexGrow: 1,
    minWidth: 28,
    minHeight: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.field,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  chipOn: { borderColor: colors.primary, backgroundColor: colors.primary },
  custom: { flexGrow: 2, flexDirection: 'row', gap: 2 },
  customOn: { borderColor: colors.primary, backgroundColor: colors.primarySoft },
  text: { ...type.amount, color: colors.textSecondary },
  input: { width: 36, alignSelf: 'stretch', padding: 0, color: colors.text, ...noFocusRing },
});
