import { useState } from 'react';
import { type StyleProp, Text, type TextStyle, View } from 'react-native';

type Props = { text: string; size: number; style?: StyleProp<TextStyle> };

/** About how wide a text stands in the app's display face, for each point of its size. */
const widthOf = (text: string): number =>
  [...text].reduce((sum, glyph) => sum + (',. '.includes(glyph) ? 0.3 : 0.64), 0);

/** One line that gets smaller until it fits its place: amounts in lakhs must stay whole. */
export function FitText({ text, size, style }: Props) {
  const [width, setWidth] = useState(0);
  const fitting = width ? Math.min(size, width / widthOf(text)) : size;
  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <Text numberOfLines={1} style={[style, { fontSize: fitting, lineHeight: size * 1.3 }]}>
        {text}
      </Text>
    </View>
  );
}
