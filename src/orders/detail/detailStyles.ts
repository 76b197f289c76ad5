import { StyleSheet } from 'react-native';
import { colors, evenDigits, fonts } from '../../foundation/look/tokens';

/** What the cards of an order's sheet share. */
export const detailStyles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  strong: { fontFamily: fonts.bodyBold, fontSize: 16, lineHeight: 22, color: colors.text },
  text: { fontFamily: fonts.bodyMedium, fontSize: 14, lineHeight: 20, color: colors.textSecondary },
  hint: {
    fontFamily: fonts.bodyMedium,
    fontSize: 13,
    lineHeight: 19,
    fontStyle: 'italic',
    color: colors.textMuted,
  },
  caption: { fontFamily: fonts.bodyMedium, fontSize: 12.5, lineHeight: 18, color: colors.textMuted },
  money: { ...evenDigits, fontFamily: fonts.displayBold, fontSize: 15, color: colors.text },
  tag: {
    overflow: 'hidden',
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 7,
    fontFamily: fonts.bodyBold,
    fontSize: 11,
  },
  good: { color: colors.successStrong, backgroundColor: colors.coGreenSoft },
  open: { color: colors.warningStrong, backgroundColor: colors.warningGround },
});
