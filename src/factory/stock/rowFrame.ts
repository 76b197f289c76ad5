import type { ViewStyle } from 'react-native';
import { colors, radius } from '../../foundation/look/tokens';

export const rowFrame: ViewStyle = {
  flex: 1,
  flexDirection: 'row',
  alignItems: 'center',
  gap: 10,
  paddingHorizontal: 10,
  paddingVertical: 7,
  borderRadius: radius.sm,
  borderWidth: 1,
  borderColor: colors.border,
  backgroundColor: colors.surface,
};
