import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { noFocusRing } from '../../foundation/look/formStyles';
import { Text } from '../../foundation/kit/Text';
import { TextInput } from '../../foundation/kit/TextInput';
import { colors, evenDigits, fonts } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { checkoutStyles } from '../checkout/checkoutStyles';

const PRESETS = [0, 20, 30, 50, 100];

type Props = { charge: number; onChange: (charge: number) => void };

/** The bill's packing charge: one of the usual amounts, or any other typed in. */
export function PackingRow({ charge, onChange }: Props) {
  const [isTyping, setTyping] = useState(false);
  const isCustom = isTyping || !PRESETS.includes(charge);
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
                setTyping(false);
                onChange(preset);
              }}
              style={[styles.chip, on && styles.chipOn]}
            >
              <Text style={[styles.text, on && { color: '#FFFFFF' }]}>{preset}</Text>
            </Pressable>
          );
        })}
        <View style={[styles.chip, styles.custom, isCustom && styles.customOn]}>
          <Text style={styles.text}>₹</Text>
          <TextInput
            accessibilityLabel="Other packing charge"
            value={isCustom && charge > 0 ? String(charge) : ''}
            onChangeText={(text) => {
              // The box keeps the keyboard when one of the usual amounts is tapped.
              setTyping(true);
              onChange(Number(text.replace(/\D/g, '')));
            }}
            onFocus={() => setTyping(true)}
            onBlur={() => setTyping(false)}
            placeholder="__"
            placeholderTextColor={colors.textFaint}
            keyboardType="number-pad"
            selectTextOnFocus

            maxLength={6}
            style={[styles.text, styles.input]}
          />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  choices: { flex: 1, flexDirection: 'row', gap: 6 },
  chip: {
    flex: 1,
    minHeight: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  chipOn: { borderColor: colors.primary, backgroundColor: colors.primary },
  custom: { flex: 1.7, flexDirection: 'row', gap: 2 },
  customOn: { borderColor: colors.primary, backgroundColor: colors.primarySoft },
  text: { ...evenDigits, fontFamily: fonts.displayBold, fontSize: 14, color: colors.textSecondary },
  input: { width: 44, alignSelf: 'stretch', padding: 0, color: colors.text, ...noFocusRing },
});
