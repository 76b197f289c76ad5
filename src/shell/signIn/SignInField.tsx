import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { TIGHT_FONT_SCALE } from '../../foundation/look/tablet';
import { noFocusRing } from '../../foundation/look/formStyles';
import { IconButton } from '../../foundation/kit/IconButton';
import { Text } from '../../foundation/kit/Text';
import { type FieldProps, type ReaderProps, TextInput } from '../../foundation/kit/TextInput';
import { colors, fonts, radius, spacing, type } from '../../foundation/look/tokens';

type Props = ReaderProps &
  FieldProps & {
    label: string;
    /** Shown in front of the text. */
    badge?: ReactNode;
    highlighted?: boolean;
    onChangeText: (text: string) => void;
  };

/** A large field for digits, with a button that clears it. */
export function SignInField({ label, badge, highlighted, style, ...input }: Props) {
  return (
    <View style={signInPartStyles.block}>
      <Text style={signInPartStyles.label}>{label}</Text>
      <View style={[styles.row, highlighted && styles.highlighted]}>
        {badge}
        <TextInput
          maxFontSizeMultiplier={TIGHT_FONT_SCALE}
          {...input}
          accessibilityLabel={label}
          placeholderTextColor={colors.textFaint}
          style={[styles.input, !input.value && styles.empty, style]}
        />
        {!!input.value && (
          <IconButton
            icon="x-circle"
            label={`Clear ${label}`}
            background="transparent"
            color={colors.textFaint}
            size={44}
            onPress={() => input.onChangeText('')}
          />
        )}
      </View>
    </View>
  );
}

/** Styles for a labelled part of the sign-in form. */
export const signInPartStyles = StyleSheet.create({
  block: { gap: spacing.sm },
  label: { ...type.badge, letterSpacing: 0.7, textTransform: 'uppercase', color: colors.textMuted },
});

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 54,
    paddingHorizontal: spacing.xs,
    borderWidth: 1.5,
    borderColor: colors.border,
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceSoft,
  },
  highlighted: { borderColor: colors.primary, backgroundColor: colors.surface },
  // Large and widely spaced, so that the digits are easy to check.
  input: {
    flex: 1,
    minWidth: 0,
    height: 50,
    paddingHorizontal: spacing.md,
    fontFamily: fonts.display,
    fontSize: 18,
    letterSpacing: 0.8,
    color: colors.text,
    ...noFocusRing,
  },
  empty: { ...type.textLarge, letterSpacing: 0 },
});
