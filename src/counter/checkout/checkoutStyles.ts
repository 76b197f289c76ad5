import { StyleSheet } from 'react-native';
import { noFocusRing, PANEL_BORDER } from '../../foundation/look/formStyles';
import { colors, radius, type } from '../../foundation/look/tokens';

/** What the cards of the checkout share. */
export const checkoutStyles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  spread: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  heading: { flexShrink: 1, ...type.heading, color: colors.coInk },
  label: { flexShrink: 1, ...type.label, color: colors.coMuted },
  note: { ...type.textSmall, color: colors.coMuted },
  money: { ...type.priceLarge, color: colors.coGreenStrong },
  due: { color: colors.coDue },
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 46,
    paddingHorizontal: 12,
    gap: 6,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    borderRadius: radius.sm,
    backgroundColor: colors.surface,
  },
  input: { flex: 1, minWidth: 0, alignSelf: 'stretch', ...type.heading, color: colors.coInk, ...noFocusRing },
  /** For a line of text that reports a state, such as a request without an answer. */
  strip: {
    padding: 11,
    borderRadius: radius.sm,
    overflow: 'hidden',
    ...type.labelStrong,
    color: colors.coGreenStrong,
    backgroundColor: colors.coGreenSoft,
  },
  warning: {
    padding: 12,
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.warningGround,
    ...type.labelStrong,
    color: colors.warningInk,
  },
  chip: {
    minHeight: 38,
    minWidth: 52,
    paddingHorizontal: 12,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.field,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    backgroundColor: colors.surface,
  },
  chipOn: { borderColor: colors.coGreen, backgroundColor: colors.coGreenSoft },
  chipText: { flexShrink: 1, textAlign: 'center', ...type.labelStrong, color: colors.coMuted },
  chipTextOn: { color: colors.coGreenStrong },
});
