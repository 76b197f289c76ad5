import { Text as PlatformText, type StyleProp, type TextProps, type TextStyle } from 'react-native';
import { isTablet, legible } from '../look/tablet';

const known = new WeakMap<object, TextStyle>();

/** A text's style with legible letters. Style sheets are worked out once. */
export function legibleStyle(style: StyleProp<TextStyle>): StyleProp<TextStyle> {
  if (!isTablet || !style || typeof style !== 'object') return style;
  if (Array.isArray(style)) return style.map(legibleStyle);
  const before = known.get(style);
  if (before) return before;
  const { fontSize, lineHeight } = style as TextStyle;
  const larger = {
    ...(style as TextStyle),
    ...(fontSize !== undefined && { fontSize: legible(fontSize) }),
    ...(lineHeight !== undefined && { lineHeight: legible(lineHeight) + 1 }),
  };
  known.set(style, larger);
  return larger;
}

const LegibleText = ({ style, ...text }: TextProps) => <PlatformText {...text} style={legibleStyle(style)} />;

/** The app's one text. A phone draws its own. */
export const Text = isTablet ? LegibleText : PlatformText;
