import { useState } from 'react';
import { type StyleProp, Text, type TextStyle, View } from 'react-native';

type Props = { text: string; size: number; style?: StyleProp<TextStyle> };

/** A figure's width for each point of its size: the app's display face is about this wide. */
const GLYPH = 0.6;

/** One line that gets smaller until it fits its place: amounts in lakhs must stay whole. */
export function FitText({ text, size, style }: Props) {
  const [width, setWidth] = useState(0);
  const fitting = width ? Math.min(size, width / (text.length * GLYPH)) : size;
  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <Text numberOfLines={1} style={[style, { fontSize: fitting, lineHeight: size * 1.3 }]}>
        {text}
      </Text>
    </View>
  );
}
