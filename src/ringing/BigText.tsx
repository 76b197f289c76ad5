import type { TextProps } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { isTablet } from '../foundation/look/tablet';
import { colors, fonts } from '../foundation/look/tokens';

/** How much larger than on a phone things stand on a tablet that are read from across the room. */
export const BIG = isTablet ? 1.5 : 1;

/** Read from afar as it is; larger still it would push the buttons out of the card. */
const LARGE = 17;

type Props = TextProps & {
  /** On a phone. */
  size: number;
  face?: keyof typeof fonts;
  color?: string;
};

export const BigText = ({ size, face = 'bodySemi', color = colors.text, style, ...text }: Props) => (
  <Text
    maxFontSizeMultiplier={size < LARGE ? undefined : 1}
    {...text}
    // Larger than the table's: it is read from afar.
    style={[{ fontFamily: fonts[face], fontSize: size * BIG, lineHeight: size * BIG * 1.3, color }, style]}
  />
);
