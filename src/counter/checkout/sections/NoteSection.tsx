import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { field, noFocusRing } from '../../../foundation/look/formStyles';
import { Icon } from '../../../foundation/kit/Icon';
import { Panel } from '../../../foundation/kit/Panel';
import { Text } from '../../../foundation/kit/Text';
import { TextInput } from '../../../foundation/kit/TextInput';
import { colors, radius, type } from '../../../foundation/look/tokens';
import { checkoutStyles } from '../checkoutStyles';
import type { Checkout } from '../useCheckout';

export function NoteSection({ checkout: { state, dispatch } }: { checkout: Checkout }) {
  const [isOpen, setOpen] = useState(false);
  if (!isOpen && !state.note.trim()) {
    return (
      <Pressable accessibilityRole="button" onPress={() => setOpen(true)} style={styles.add}>
        <Icon name="edit-2" size={14} color={colors.coMuted} />
        <Text style={checkoutStyles.label}>Add note (printed on the bill)</Text>
      </Pressable>
    );
  }
  return (
    <Panel>
      <Text accessibilityRole="header" style={checkoutStyles.heading}>
        Note <Text style={checkoutStyles.label}>(optional — printed on the bill)</Text>
      </Text>
      <TextInput
        accessibilityLabel="Note"
        value={state.note}
        onChangeText={(value) => dispatch({ type: 'typed', field: 'note', value })}
        placeholder="e.g. Diwali gift packing, no sugar, deliver after 6pm..."
        placeholderTextColor={colors.textFaint}
        multiline
        onFocus={() => setOpen(true)}
        autoFocus={isOpen && !state.note}
        style={[field, styles.input]}
      />
    </Panel>
  );
}

const styles = StyleSheet.create({
  add: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 46,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: colors.textFaint,
    borderRadius: radius.sm,
  },
  input: {
    marginTop: 10,
    minHeight: 78,
    paddingVertical: 10,
    ...type.text,
    textAlignVertical: 'top',
    ...noFocusRing,
  },
});
