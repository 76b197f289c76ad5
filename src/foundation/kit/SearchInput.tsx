import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { noFocusRing, PANEL_BORDER } from '../look/formStyles';
import { colors, radius, type } from '../look/tokens';
import { Icon } from './Icon';
import { TextInput } from './TextInput';

type Props = {
  value: string;
  onChange: (text: string) => void;
  placeholder: string;
  /** Called when the user taps the clear button, after `onChange('')`. */
  onClear?: () => void;
  autoFocus?: boolean;
  /** Whether a search is running. */
  busy?: boolean;
};

/** Longer placeholders are shown in smaller letters, because a phone would cut them off. */
const LONG_PLACEHOLDER = 40;

export function SearchInput({ value, onChange, placeholder, onClear, autoFocus, busy = false }: Props) {
  return (
    <View style={styles.box}>
      {busy ? (
        <ActivityIndicator size={17} color={colors.textFaint} />
      ) : (
        <Icon name="search" size={17} color={colors.textFaint} />
      )}
      <TextInput
        accessibilityLabel={placeholder}
        value={value}
        onChangeText={onChange}
        placeholder={placeholder}
        placeholderTextColor={colors.textFaint}
        autoFocus={autoFocus}
        // Typing replaces the previous search.
        selectTextOnFocus
        returnKeyType="search"
        autoCorrect={false}
        autoCapitalize="none"
        style={[styles.input, noFocusRing, !value && placeholder.length > LONG_PLACEHOLDER && styles.long]}
      />
      {value !== '' && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Clear search"
          hitSlop={6}
          onPress={() => {
            onChange('');
            onClear?.();
          }}
          style={styles.clear}
        >
          <Icon name="x" size={17} color={colors.textMuted} />
        </Pressable>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 44,
    paddingLeft: 14,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    borderRadius: radius.sm,
    backgroundColor: colors.surface,
  },
  input: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingVertical: 0,
    paddingRight: 12,
    ...type.text,
    color: colors.text,
  },
  long: { ...type.label, paddingRight: 4 },
  clear: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
});
