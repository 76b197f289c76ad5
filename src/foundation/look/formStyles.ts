import { StyleSheet, type TextStyle, type ViewStyle } from 'react-native';
import { colors, fonts, radius, type } from './tokens';

/** Styles that forms and panels share. */
export const PANEL_BORDER = colors.borderField;
export const SLATE_800 = colors.slate;
/** Currently unused. */
export const GAP = 10;
export const PAD = 14;

export const panel: ViewStyle = {
  backgroundColor: colors.surface,
  borderWidth: 1,
  borderColor: PANEL_BORDER,
  borderRadius: radius.sm,
  shadowColor: 'rgb(16, 24, 40)',
  shadowOffset: { width: 0, height: 1 },
  shadowOpacity: 0.06,
  shadowRadius: 3,
  elevation: 1,
};

/** Centres the content and limits its width, because long lines are hard to read on a wide screen. */
export const centeredColumn = (maxWidth: number): ViewStyle => ({
  width: '100%',
  maxWidth,
  alignSelf: 'center',
});

/** The maximum width of a list's rows. */
export const MAX_LIST_WIDTH = 840;

/** Dims the old content of a page while the content for a new choice is loading. */
export const previousDataStyle: ViewStyle = { opacity: 0.35 };

/** A row of a long list. Registered with StyleSheet, because there are many of them. */
export const { listRow } = StyleSheet.create({
  listRow: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
});

export const field: TextStyle = {
  minHeight: 38,
  paddingHorizontal: 12,
  borderWidth: 1,
  borderColor: PANEL_BORDER,
  borderRadius: radius.field,
  backgroundColor: colors.surface,
  ...type.textSmall,
  color: SLATE_800,
  // The focus ring in browsers.
  outlineColor: colors.primary,
};

export const label: TextStyle = { flexShrink: 1, ...type.label, color: colors.textMuted };

export const pill: ViewStyle = {
  flexDirection: 'row',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 6,
  height: 32,
  paddingHorizontal: 14,
  borderRadius: 24,
  borderWidth: 1,
  borderColor: PANEL_BORDER,
  backgroundColor: colors.surface,
};
export const pillOn: ViewStyle = { backgroundColor: colors.primary, borderColor: colors.primary };
export const pillText: TextStyle = { ...type.textSmall, color: colors.textSecondary };
export const pillTextOn: TextStyle = { color: colors.white, fontFamily: fonts.bodySemi };

export const primaryBtn: ViewStyle = {
  flexDirection: 'row',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 8,
  minHeight: 42,
  borderRadius: radius.field,
  backgroundColor: colors.primary,
};
export const primaryBtnText: TextStyle = { fontFamily: fonts.bodySemi, fontSize: 13.5, color: colors.white };

/** For an input whose frame already shows the focus. Only browsers draw a focus ring. */
export const noFocusRing: TextStyle = { outlineStyle: 'solid', outlineWidth: 0 };
