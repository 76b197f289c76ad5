import { StyleSheet } from 'react-native';
import { isTablet } from '../../foundation/look/tablet';
import { colors, radius, type } from '../../foundation/look/tokens';

/** Shared by the cart's plain lines and mix boxes. */
export const cartRowStyles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: isTablet ? 16 : 6,
    paddingVertical: 9,
    paddingHorizontal: 9,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  main: { flex: 1, minWidth: 0, minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: 10 },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 6 },
  name: { flex: 1, ...type.name, color: colors.text },
  amount: { ...type.amount, color: colors.text },
  sub: { flexShrink: 1, ...type.label, color: colors.textMuted },
  chevron: { marginRight: 'auto', color: colors.textFaint },
});
