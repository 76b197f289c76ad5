import { StyleSheet } from 'react-native';
import { responsiveImageSize } from '../foundation/look/tablet';
import { colors, fonts, radius, tabularDigits, type } from '../foundation/look/tokens';

const PALE_BLUE = colors.primaryPale;
const LIGHT_BLUE = colors.primaryLine;
const RED = colors.dangerBright;
const PALE_RED = colors.dangerGround;
const GREEN_INK = '#166534'; // For text on green cards.

/** Styles shared by the product list, the detail sheet and the editor. */
export const productStyles = StyleSheet.create({
  cardInactive: { opacity: 0.65, backgroundColor: colors.coBg },
  inactiveBadge: {
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: radius.xs,
    backgroundColor: PALE_RED,
  },
  // Smaller than the shared text styles, to fit beside the name.
  inactiveBadgeText: { fontFamily: fonts.bodyBold, fontSize: 9, color: RED },

  catPill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 36,
    paddingHorizontal: 14,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  catPillActive: { borderColor: colors.primary, backgroundColor: colors.primary },
  catPillLow: { borderColor: colors.warning, backgroundColor: colors.warning },
  catPillAdd: { borderStyle: 'dashed', borderColor: colors.primary, backgroundColor: colors.primarySoft },
  catPillText: { ...type.textSmall, color: colors.textSecondary },
  catPillTextActive: { ...type.strong, color: colors.white },
  catPillCount: { ...type.qty, color: colors.textFaint },
  catPillCountActive: { color: colors.white },

  /** The stock level sets the colours of the pill and the dot. */
  stockPill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: radius.lg,
  },
  stockDot: { width: 6, height: 6, borderRadius: 3 },
  stockText: { ...tabularDigits, ...type.badge },

  cardCostBadge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: radius.xs,
    borderWidth: 1,
    borderColor: colors.warningLine,
    backgroundColor: colors.warningGround,
  },
  cardCostText: { ...tabularDigits, ...type.badge, color: colors.warningStrong },
  cardMarginText: { ...tabularDigits, ...type.badge, color: colors.success },

  cardBarcodeBtn: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderRadius: radius.field,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.borderLight,
  },
  cardBarcodeBtnActive: { borderColor: LIGHT_BLUE, backgroundColor: PALE_BLUE },
  cardBarcodeText: { ...type.badge, letterSpacing: 0.8, color: colors.primary },
  cardBarcodeTextEmpty: { letterSpacing: 0, color: colors.textFaint },

  vegToggle: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 46,
    paddingHorizontal: 14,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.success,
    backgroundColor: colors.successPale,
  },
  vegToggleNonVeg: { borderColor: colors.danger, backgroundColor: colors.dangerPale },
  vegDot: { width: 12, height: 12, borderRadius: 6, backgroundColor: colors.success },
  vegToggleText: { ...type.name, color: colors.success },
  /** The square with a dot that marks vegetarian and other food on packs in India. */
  vegMarkSquare: {
    width: 20,
    height: 20,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: colors.success,
  },
  vegMarkDot: { width: 9, height: 9, borderRadius: 4.5, backgroundColor: colors.success },

  stripPhotoTile: {
    width: responsiveImageSize(68),
    height: responsiveImageSize(68),
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceMuted,
  },
  coverStarBadge: {
    position: 'absolute',
    top: 4,
    left: 4,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 2,
    paddingHorizontal: 4,
    paddingVertical: 2,
    borderRadius: radius.xs,
    backgroundColor: colors.primary,
  },
  // Small enough for a photo thumbnail.
  coverStarText: { fontFamily: fonts.bodyBold, fontSize: 8, color: colors.white },
  gradeBadgeThumb: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    paddingHorizontal: 3,
    paddingVertical: 2,
    borderBottomLeftRadius: radius.sm,
    borderBottomRightRadius: radius.sm,
    backgroundColor: colors.shade,
  },
  // Small enough for a photo thumbnail.
  gradeBadgeThumbText: { fontFamily: fonts.bodySemi, fontSize: 8, textAlign: 'center', color: colors.white },
  stripDeleteBtn: {
    position: 'absolute',
    top: 3,
    right: 3,
    width: 16,
    height: 16,
    borderRadius: 8,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: RED,
  },
  videoTileFace: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    borderRadius: radius.sm,
    backgroundColor: colors.text,
  },
  stripAddTile: {
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: LIGHT_BLUE,
    backgroundColor: PALE_BLUE,
  },

  singlePcsCard: {
    gap: 12,
    padding: 14,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.goLine,
    backgroundColor: colors.goPale,
  },
  singlePcsTitle: { ...type.name, color: GREEN_INK },
  singlePcsPrice: { ...type.total, color: GREEN_INK },
  singlePcsBadge: {
    alignSelf: 'flex-start',
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: radius.field,
    borderWidth: 1,
    borderColor: colors.goLineStrong,
    backgroundColor: colors.successGround,
  },
  singlePcsBadgeText: { ...type.badge, color: colors.goStrong },

  editorTabBtnActive: { borderBottomWidth: 2, borderBottomColor: colors.primary },
  detailTabBtnActive: { borderRadius: radius.field, backgroundColor: colors.primary },
  detailTabTextActive: { ...type.strong, color: colors.white },
  editorTabTextActive: { ...type.strong, color: colors.primary },
  presetChipActive: { borderColor: LIGHT_BLUE, backgroundColor: PALE_BLUE },
  tagPillActive: { borderColor: colors.primary, backgroundColor: colors.primary },
  tagPillTextActive: { color: colors.white },

  detailGradeThumb: { width: 38, height: 38, borderRadius: radius.field, overflow: 'hidden' },
  gradePhotoBtn: {
    width: responsiveImageSize(48),
    height: responsiveImageSize(48),
    borderRadius: radius.sm,
    overflow: 'hidden',
  },
  /** Four to a row. */
  sheetPhotoTile: { width: '25%', aspectRatio: 1 },
  /** Three to a row, where there is room. */
  numCell: { flexGrow: 1, flexBasis: '30%', minWidth: 96 },
});

/** Colours of the button that removes the price of a single piece. */
export const REMOVE_BUTTON_COLORS = { color: RED, background: PALE_RED };
