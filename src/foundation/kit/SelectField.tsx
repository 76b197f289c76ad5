import { useState } from 'react';
import {
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  type ViewStyle,
} from 'react-native';
import { field } from '../look/formStyles';
import { colors, SCREEN_X, type } from '../look/tokens';
import { BottomSheet } from './BottomSheet';
import { Icon } from './Icon';
import { OptionRow } from './OptionRow';
import { Text } from './Text';

export type SelectOption<Value extends string = string> = { value: Value; label: string; hint?: string };

type Props<Value extends string> = {
  value: Value;
  options: readonly SelectOption<Value>[];
  onChange: (value: Value) => void;
  /** The title of the option sheet. */
  title?: string;
  style?: StyleProp<ViewStyle>;
};

/** The app's dropdown: a field that opens a sheet of options. */
export function SelectField<Value extends string>({ value, options, onChange, title, style }: Props<Value>) {
  const [open, setOpen] = useState(false);
  const screen = useWindowDimensions();
  const current = options.find((option) => option.value === value)?.label ?? '';
  return (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={title ? `${title}: ${current}` : undefined}
        aria-expanded={open}
        disabled={options.length === 0}
        onPress={() => setOpen(true)}
        style={[field, styles.field, style]}
      >
        <Text numberOfLines={1} style={styles.current}>
          {current}
        </Text>
        <Icon name="chevron-down" size={17} color={colors.textMuted} />
      </Pressable>
      <BottomSheet
        visible={open}
        onClose={() => setOpen(false)}
        slides={false}
        style={{ maxHeight: screen.height * 0.6 }}
      >
        {!!title && (
          <Text accessibilityRole="header" style={styles.title}>
            {title.toUpperCase()}
          </Text>
        )}
        <ScrollView style={styles.scroll} contentContainerStyle={styles.options}>
          {options.map((option) => (
            <OptionRow
              key={option.value}
              label={option.label}
              hint={option.hint}
              on={option.value === value}
              onPress={() => {
                onChange(option.value);
                setOpen(false);
              }}
            />
          ))}
        </ScrollView>
      </BottomSheet>
    </>
  );
}

const styles = StyleSheet.create({
  field: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 44 },
  current: { flex: 1, ...type.text, color: colors.text },
  title: {
    paddingHorizontal: SCREEN_X,
    paddingTop: 18,
    paddingBottom: 8,
    ...type.tag,
    letterSpacing: 0.6,
    color: colors.textMuted,
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
  options: { padding: 8 },
});
