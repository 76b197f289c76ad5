import type { TextProps } from 'react-native';
import { TIGHT_FONT_SCALE } from '../look/tablet';
import { Text } from './Text';

/**
 * Text that is large already or has no room to grow, such as the label under a tab's icon. It grows only a little if the
 * phone's letters are large.
 */
export const TightText = (text: TextProps) => <Text {...text} maxFontSizeMultiplier={TIGHT_FONT_SCALE} />;
