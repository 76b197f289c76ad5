import { useState } from 'react';
import { Alert, Pressable, StyleSheet, Text, TextInput, View } from 'react-native';
import { noFocusRing, primaryBtn, primaryBtnText } from '../../foundation/formStyles';
import { IconButton } from '../../foundation/kit/IconButton';
import { colors, fonts, spacing } from '../../foundation/tokens';
import { haptics } from '../../platform/haptics';
import { boxWord } from '../mixRules';

const PRESETS = [1, 2, 3, 4, 5, 10];

type Props = {
  title: string;
  subtitle: string;
  /** As it is now; it stands in the entry at first. */
  boxes: number;
  chipLabel: (boxes: number) => string;
  /** What so many boxes come to, the last line standing out. */
  preview: (boxes: number) => [label: string, value: string][];
  submitLabel: (boxes: number) => string;
  maxDigits?: number;
  onClose: () => void;
  onSet: (boxes: number) => void;
};

/** Asks how many boxes of a mix are wanted and shows what they come to. */
export function BoxCountForm({
  title,
  subtitle,
  boxes,
  chipLabel,
  preview,
  submitLabel,
  maxDigits,
  onClose,
  onSet,
}: Props) {
  const [text, setText] = useState(String(boxes));
  const typed = Number(text);
  const shown = typed || 1;

  function submit(): void {
    if (!typed) return Alert.alert('Invalid Count', 'Please enter at least 1 box.');
    haptics.success();
    onSet(typed);
    onClose();
  }

  return (
    <View style={styles.form}>
      <View style={styles.head}>
        <View style={styles.titles}>
          <Text style={styles.title} accessibilityRole="header">
            {title}
          </Text>
          <Text style={styles.subtitle} numberOfLines={2}>
            {subtitle}
          </Text>
        </View>
        <IconButton icon="x" label="Close" onPress={onClose} />
      </View>
      <View style={styles.entryRow}>
        <Text style={styles.label}>Number of Boxes:</Text>
        <View style={styles.entry}>
          <TextInput
            accessibilityLabel="Number of Boxes"
            style={styles.input}
            value={text}
            onChangeText={(next) => setText(next.replace(/\D/g, ''))}
            maxLength={maxDigits}
            keyboardType="number-pad"
            autoFocus
            selectTextOnFocus
            placeholder="1"
            placeholderTextColor={colors.textFaint}
            submitBehavior="submit"
            onSubmitEditing={submit}
          />
          <Text style={styles.unit}>{boxWord(shown)}</Text>
        </View>
      </View>
      <View style={styles.chips}>
        {PRESETS.map((preset) => {
          const isOn = preset === (typed || boxes);
          return (
            <Pressable
              key={preset}
              accessibilityRole="radio"
              aria-checked={isOn}
              style={[styles.chip, isOn && styles.chipOn]}
              onPress={() => {
                haptics.selection();
                setText(String(preset));
              }}
            >
              <Text style={[styles.chipText, isOn && styles.chipTextOn]}>{chipLabel(preset)}</Text>
            </Pressable>
          );
        })}
      </View>
      <View style={styles.preview}>
        {preview(shown).map(([label, value], index, rows) => {
          const isTotal = index === rows.length - 1;
          return (
            <View key={label} style={[styles.line, isTotal && styles.totalLine]}>
              <Text style={styles.label}>{label}</Text>
              <Text style={[styles.value, isTotal && styles.total]}>{value}</Text>
            </View>
          );
        })}
      </View>
      <View style={styles.buttons}>
        <Pressable accessibilityRole="button" style={styles.cancel} onPress={onClose}>
          <Text style={styles.cancelText}>Cancel</Text>
        </Pressable>
        <Pressable accessibilityRole="button" style={[primaryBtn, styles.submit]} onPress={submit}>
          <Text style={primaryBtnText}>{submitLabel(shown)}</Text>
        </Pressable>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  form: { gap: 14, padding: spacing.lg },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.sm },
  titles: { flex: 1, gap: 2 },
  title: { fontFamily: fonts.bodyBold, fontSize: 17, color: colors.text },
  subtitle: { fontFamily: fonts.bodyMedium, fontSize: 13, lineHeight: 18, color: colors.textMuted },
  entryRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: spacing.md },
  entry: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    width: 150,
    height: 50,
    paddingHorizontal: 14,
    borderRadius: 13,
    borderWidth: 1.5,
    borderColor: colors.primary,
  },
  input: {
    flex: 1,
    minWidth: 0,
    height: '100%',
    padding: 0,
    ...noFocusRing,
    fontFamily: fonts.displayBold,
    fontSize: 22,
    color: colors.text,
  },
  unit: { fontFamily: fonts.bodySemi, fontSize: 13.5, color: colors.textMuted },
  label: { fontFamily: fonts.bodyMedium, fontSize: 13.5, color: colors.textSecondary },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    flexGrow: 1,
    flexBasis: '30%',
    height: 42,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    borderWidth: 1.5,
    borderColor: colors.border,
  },
  chipOn: { borderColor: colors.primary, backgroundColor: colors.primary },
  chipText: { fontFamily: fonts.display, fontSize: 14, color: colors.text },
  chipTextOn: { fontFamily: fonts.displayBold, color: '#FFFFFF' },
  preview: { gap: 6, padding: 12, borderRadius: 13, backgroundColor: colors.surfaceSoft },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  totalLine: { paddingTop: 8, marginTop: 2, borderTopWidth: 1, borderTopColor: colors.border },
  value: { fontFamily: fonts.display, fontSize: 14, color: colors.text },
  total: { fontFamily: fonts.displayBold, fontSize: 19 },
  buttons: { flexDirection: 'row', gap: 10 },
  cancel: {
    height: 48,
    paddingHorizontal: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 13,
    backgroundColor: colors.surfaceMuted,
  },
  cancelText: { fontFamily: fonts.bodySemi, fontSize: 14, color: colors.textSecondary },
  submit: { flex: 1, height: 48, borderRadius: 13 },
});
