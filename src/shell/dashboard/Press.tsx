import type { ReactNode } from 'react';
import { Pressable, type StyleProp, type ViewStyle } from 'react-native';
import { haptics } from '../../platform/haptics';

type Props = {
  /** Without an action the card only shows. */
  onPress?: () => void;
  label?: string;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

/** A card that gives way a little under the finger. */
export function Press({ onPress, label, style, children }: Props) {
  return (
    <Pressable
      accessibilityRole={onPress ? 'button' : undefined}
      accessibilityLabel={label}
      disabled={!onPress}
      onPress={() => {
        haptics.selection();
        onPress?.();
      }}
      style={({ pressed }) => [style, pressed && { opacity: 0.8, transform: [{ scale: 0.985 }] }]}
    >
      {children}
    </Pressable>
  );
}
