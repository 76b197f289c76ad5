import { type StyleProp, Text as PlatformText, type TextProps, type TextStyle } from 'react-native';
import { isTablet, responsiveFontSize } from '../look/tablet';

const cache = new WeakMap<object, TextStyle>();

/** Enlarges a text style on tablets. Styles from style sheets are calculated only once. */
export function responsiveTextStyle(style: StyleProp<TextStyle>): StyleProp<TextStyle> {
  if (!isTablet || !style || typeof style !== 'object') return style;
  if (Array.isArray(style)) return style.map(responsiveTextStyle);
  const cached = cache.get(style);
  if (cached) return cached;
  const { fontSize, lineHeight } = style as TextStyle;
  const larger = {
    ...(style as TextStyle),
    ...(fontSize !== undefined && { fontSize: responsiveFontSize(fontSize) }),
    ...(lineHeight !== undefined && { lineHeight: responsiveFontSize(lineHeight) + 1 }),
  };
  cache.set(style, larger);
  return larger;
}

const LegibleText = ({ style, ...text }: TextProps) => (
  <PlatformText {...text} style={responsiveTextStyle(style)} />
);

/** The text component of the whole app. On phones it is React Native's own. */
export const Text = isTablet ? LegibleText : PlatformText;
