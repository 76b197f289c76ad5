import { View } from 'react-native';
import { SoftButton } from '../../../foundation/kit/SoftButton';
import { Text } from '../../../foundation/kit/Text';
import { colors } from '../../../foundation/look/tokens';
import { counter } from '../../cart/cartStore';
import { buyerOf, FIRST_HABITS, type OpenBill, saleOn } from '../checkoutState';
import { checkoutStyles } from '../checkoutStyles';

/** An emptied bill is the next customer's. This brings back the last one, for whoever only changed their goods. */
export const LastSale = ({ bill }: { bill: OpenBill }) => (
  <View style={[checkoutStyles.strip, checkoutStyles.spread]}>
    <Text style={checkoutStyles.label}>
      Cart khali hua tha, isliye naya bill. Pehle: {buyerOf(saleOn(bill, FIRST_HABITS, 0)).name}
    </Text>
    <SoftButton
      text="Wapas laiye"
      color={colors.coGreenStrong}
      background={colors.surface}
      onPress={() => counter.takeBack()}
    />
  </View>
);
