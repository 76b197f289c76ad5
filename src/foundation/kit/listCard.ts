import type { ViewStyle } from 'react-native';
import { PANEL_BORDER } from '../formStyles';
import { colors } from '../tokens';

/** The frame of a page's main list. */
export const listCard: ViewStyle = {
  backgroundColor: colors.surface,
  borderWidth: 1,
  borderColor: PANEL_BORDER,
  borderRadius: 12,
  overflow: 'hidden',
  marginBottom: 30,
};
