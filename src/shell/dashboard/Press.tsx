import type { ReactNode } from 'react';
import { Pressable, type StyleProp, type ViewStyle } from 'react-native';
import { haptics } from '../../platform/haptics';

type Props = { onPress: () => void; style: StyleProp<ViewStyle>; children: ReactNode };

/** A card that shrinks a little while it is pressed. */
export function Press({ onPress, style, children }: Props) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={() => {
        haptics.selection();
        onPress();
      }}
      style={({ pressed }) => [style, pressed && { opacity: 0.8, transform: [{ scale: 0.985 }] }]}
    >
      {children}
    </Pressable>
  );
}
