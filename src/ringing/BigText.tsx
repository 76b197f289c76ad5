import type { TextProps } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { isTablet } from '../foundation/look/tablet';
import { colors, fonts } from '../foundation/look/tokens';

/** Scale of ringing cards, which are larger on a tablet, so that staff can read them from across the room. */
export const RINGING_SCALE = isTablet ? 1.5 : 1;

/**
 * From this size on, a text ignores the font size that is set on the phone, because it can already be read from
 * afar, and larger text would push the buttons out of the card.
 */
const NEVER_SCALED_FROM = 17;

type Props = TextProps & {
  /** Font size on a phone; a tablet uses a larger one. */
  size: number;
  face?: keyof typeof fonts;
  color?: string;
};

export const BigText = ({ size, face = 'bodySemi', color = colors.text, style, ...text }: Props) => (
  <Text
    maxFontSizeMultiplier={size < NEVER_SCALED_FROM ? undefined : 1}
    {...text}
    style={[
      // Not a text style of `tokens`, because it must be legible from afar.
      {
        fontFamily: fonts[face],
        fontSize: size * RINGING_SCALE,
        lineHeight: size * RINGING_SCALE * 1.3,
        color,
      },
      style,
    ]}
  />
);
