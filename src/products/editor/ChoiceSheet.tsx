import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import type { FeatherName } from '../../foundation/kit/Icon';
import { OptionRow } from '../../foundation/kit/OptionRow';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { Text } from '../../foundation/kit/Text';
import { trimmedLowerCase } from '../../foundation/texts/text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';

type Choice<Value> = { value: Value; label: string; hint?: string; icon?: FeatherName };

type Props<Value> = {
  visible: boolean;
  title: string;
  subtitle: string;
  groups: { title?: string; choices: Choice<Value>[] }[];
  /** The value of the selected choice. Left out where the choices are actions. */
  value?: string;
  onPick: (value: Value) => void;
  onClose: () => void;
  /** Shown above the choices, for example a search field. */
  children?: ReactNode;
};

/** A sheet with groups of choices. Empty groups are left out. */
export function ChoiceSheet<Value extends string>({
  visible,
  title,
  subtitle,
  groups,
  value = '',
  onPick,
  onClose,
  children,
}: Props<Value>) {
  const { height } = useWindowDimensions();
  return (
    <BottomSheet visible={visible} onClose={onClose} style={{ maxHeight: height * 0.75 }}>
      <SheetHeader title={title} subtitle={subtitle} onClose={onClose} />
      {children}
      <ScrollView
        style={styles.scroll}
        contentContainerStyle={styles.choices}
        keyboardShouldPersistTaps="handled"
      >
        {groups
          .filter(({ choices }) => choices.length)
          .map(({ title: heading, choices }) => (
            <View key={choices[0]?.value}>
              {!!heading && (
                <Text accessibilityRole="header" style={styles.heading}>
                  {heading}
                </Text>
              )}
              {choices.map((choice) => (
                <OptionRow
                  key={choice.value}
                  {...choice}
                  on={!choice.icon && trimmedLowerCase(choice.value) === trimmedLowerCase(value)}
                  onPress={() => onPick(choice.value)}
                />
              ))}
            </View>
          ))}
      </ScrollView>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  choices: { padding: 8 },
  heading: {
    paddingHorizontal: SCREEN_X - 4,
    paddingTop: 12,
    paddingBottom: 6,
    ...type.tag,
    letterSpacing: 0.4,
    color: colors.textMuted,
  },
});
