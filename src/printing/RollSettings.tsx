import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Stepper } from '../foundation/kit/Stepper';
import { Text } from '../foundation/kit/Text';
import { roundTo } from '../foundation/texts/numbers';
import { colors, spacing, type } from '../foundation/look/tokens';
import {
  DEFAULT_SETTINGS,
  loadPrinterSettings,
  type PrinterSettings,
  savePrinterSettings,
} from './printerSettings';

const STEPPERS = [
  { key: 'gapMm', label: 'Gap between labels', unit: ' mm', step: 0.5, max: 10 },
  { key: 'density', label: 'Darkness', unit: '', step: 1, max: 15 },
] as const;

/** Settings for the label roll. They are stored on this phone and used for everything that it prints. */
export function RollSettings() {
  const [changed, setChanged] = useState<PrinterSettings | null>(null);
  const [stored, setStored] = useState(DEFAULT_SETTINGS);
  const settings = changed ?? stored;
  useEffect(() => void loadPrinterSettings().then(setStored), []);

  function change(key: keyof PrinterSettings, value: number): void {
    const next = { ...settings, [key]: value };
    setChanged(next);
    void savePrinterSettings(next);
  }

  return (
    <View style={styles.box}>
      <Text accessibilityRole="header" style={styles.title}>
        Roll Settings
      </Text>
      {STEPPERS.map(({ key, label, unit, step, max }) => {
        const value = settings[key];
        return (
          <View key={key} style={styles.row}>
            <Text style={styles.label}>{label}</Text>
            <Stepper
              value={value}
              what={label}
              min={0}
              max={max}
              onStep={(delta) => change(key, Math.min(max, Math.max(0, roundTo(value + delta * step, 1))))}
            >
              <Text style={styles.value}>{`${value}${unit}`}</Text>
            </Stepper>
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: spacing.sm },
  title: { ...type.heading, color: colors.text },
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  label: { flex: 1, ...type.text, color: colors.textSecondary },
  value: { ...type.amount, minWidth: 64, textAlign: 'center', color: colors.text },
});
