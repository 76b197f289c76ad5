import { StyleSheet } from 'react-native';
import { colors, radius, type } from '../../foundation/look/tokens';

/** Styles shared by the cards on an order's detail page. */
export const detailStyles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  strong: { ...type.title, color: colors.text },
  text: { ...type.text, color: colors.textSecondary },
  hint: { ...type.textSmall, fontStyle: 'italic', color: colors.textMuted },
  caption: { ...type.label, color: colors.textMuted },
  money: { ...type.amount, color: colors.text },
  tag: {
    overflow: 'hidden',
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: radius.xs,
    ...type.badge,
  },
  good: { color: colors.successStrong, backgroundColor: colors.coGreenSoft },
  open: { color: colors.warningStrong, backgroundColor: colors.warningGround },
});
