import { Pressable, StyleSheet, View } from 'react-native';
import { Field } from '../../foundation/kit/Field';
import { Icon } from '../../foundation/kit/Icon';
import { SideBySide } from '../../foundation/kit/SideBySide';
import { Text } from '../../foundation/kit/Text';
import { typedMobile } from '../../foundation/mobile';
import { colors } from '../../foundation/tokens';
import { haptics } from '../../platform/haptics';
import { checkoutStyles } from '../checkoutStyles';
import type { Checkout } from '../useCheckout';

const LETTERS = 300;

/** The order goes to somebody else than the one who pays for it. */
export function GiftFields({ checkout: { state, dispatch } }: { checkout: Checkout }) {
  const { gift } = state;
  return (
    <View style={{ gap: 10 }}>
      <Pressable
        accessibilityRole="button"
        aria-selected={gift}
        onPress={() => {
          haptics.light();
          dispatch({ type: 'typed', field: 'gift', value: !gift });
        }}
        style={[checkoutStyles.chip, styles.chip, gift && checkoutStyles.chipOn]}
      >
        <Icon name="gift" size={15} color={gift ? colors.coGreenStrong : colors.coMuted} />
        <Text style={[checkoutStyles.chipText, gift && checkoutStyles.chipTextOn]}>
          Kisi aur ko bhejna hai (gift)
        </Text>
      </Pressable>
      {gift && (
        <>
          <SideBySide>
            <Field
              label="Receiver Name"
              value={state.receiverName}
              onChange={(value) => dispatch({ type: 'typed', field: 'receiverName', value })}
              placeholder="Naam"
            />
            <Field
              label="Receiver Mobile"
              value={state.receiverMobile}
              onChange={(text) =>
                dispatch({ type: 'typed', field: 'receiverMobile', value: typedMobile(text) })
              }
              placeholder="10 digit"
              keyboardType="number-pad"
            />
          </SideBySide>
          <Field
            label="Gift Message (optional)"
            value={state.giftMessage}
            onChange={(text) =>
              dispatch({ type: 'typed', field: 'giftMessage', value: text.slice(0, LETTERS) })
            }
            placeholder="Happy Birthday!"
            multiline
          />
          <Text style={checkoutStyles.note}>Sender abhi pay karega (cash/UPI) — receiver se COD nahi.</Text>
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  chip: { flexDirection: 'row', gap: 8, minHeight: 44, alignSelf: 'flex-start' },
});
