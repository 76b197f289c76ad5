import { Pressable, StyleSheet } from 'react-native';
import { haptics } from '../../platform/haptics';
import { pill, pillOn, pillText, pillTextOn } from '../look/formStyles';
import { colors, type } from '../look/tokens';
import { type FeatherName, Icon } from './Icon';
import { useScrollSelectedIntoView } from './ScrollRow';
import { Text } from './Text';

type Props = {
  text: string;
  icon?: FeatherName;
  on: boolean;
  /** The default choice. A row does not scroll to it while it is selected. */
  usual?: boolean;
  /** Replaces the app's blue, for example for a warning. */
  color?: string;
  /** For staff who stand and have one hand free. */
  big?: boolean;
  disabled?: boolean;
  onPress: () => void;
};

/** One of a few choices that stand side by side. */
export function Pill({ text, icon, on, usual, color, big = false, disabled = false, onPress }: Props) {
  const view = useScrollSelectedIntoView(on && !usual);
  return (
    <Pressable
      ref={view}
      accessibilityRole="button"
      accessibilityLabel={icon && text}
      aria-selected={on}
      aria-pressed={on}
      aria-disabled={disabled}
      disabled={disabled}
      needsOffscreenAlphaCompositing
      hitSlop={4}
      onPress={() => {
        haptics.selection();
        onPress();
      }}
      style={[
        pill,
        styles.pill,
        big && styles.big,
        !!color && { borderColor: color },
        on && pillOn,
        on && !!color && { backgroundColor: color, borderColor: color },
        disabled && styles.off,
      ]}
    >
      {icon && <Icon name={icon} size={14} color={on ? colors.white : (color ?? colors.textSecondary)} />}
      <Text
        numberOfLines={1}
        style={[pillText, styles.text, big && styles.bigText, !!color && { color }, on && pillTextOn]}
      >
        {text}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  off: { opacity: 0.5 },
  // A long name is cut off at the edge of the screen.
  pill: { maxWidth: '100%' },
  text: { flexShrink: 1 },
  big: { height: 46, minWidth: 46, paddingHorizontal: 12 },
  bigText: type.text,
});
