import { StyleSheet, View } from 'react-native';
import { showErrorAlert, showSuccessAlert } from '../../foundation/alerts/alertStore';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { haptics } from '../../platform/haptics';
import { giftReceiver, type Order } from '../../foundation/records/orderRecords';
import { requestCustomerLocation } from '../../places/placesClient';

const HEIGHT = 36;

type Props = { order: Order; onAsked: (orderId: number) => void };

/**
 * Shown for a delivery without a map pin: asks the customer for their location on WhatsApp. Gifts have no button,
 * because the giver would send their own location.
 */
export function RequestLocationRow({ order, onAsked }: Props) {
  const { id, customer_id, customer_name, customer_mobile: phone, location_requested_at: asked } = order;
  const anyRequest = useNamedLock('location request');
  const thisRequest = useNamedLock(`location request of order ${id}`);

  async function ask(): Promise<void> {
    const answer = await requestCustomerLocation({ phone, customer_name, customer_id, order_id: id });
    if (!answer.success) {
      haptics.error();
      return showErrorAlert('Request nahi gayi', answer.error || 'Customer se address phone pe le lijiye.');
    }
    haptics.success();
    onAsked(id);
    showSuccessAlert(
      'Location request bheji 📍',
      answer.message || 'Customer location bhejega to order pe apne aap lag jaayegi.',
    );
  }

  return (
    <View style={styles.row}>
      <View style={styles.text}>
        <Text numberOfLines={2} style={styles.words}>
          {asked ? 'Location ka intezaar (WhatsApp)' : 'Pin nahi — rider ko jagah nahi milegi'}
        </Text>
      </View>
      {!!phone && !giftReceiver(order) && (
        <SoftButton
          text={asked ? 'Dobara mangao' : 'WhatsApp pe mangao'}
          label="Ask the customer for their location on WhatsApp"
          color={colors.white}
          background={colors.whatsappStrong}
          busy={thisRequest.running}
          disabled={anyRequest.running}
          onPress={() => void anyRequest.start(() => thisRequest.start(ask))}
          style={styles.button}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  // Taps beside the button go through to the card behind the row. Android ignores `pointerEvents` of a text itself.
  row: {
    pointerEvents: 'box-none',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: HEIGHT,
    paddingLeft: 8,
    borderRadius: radius.field,
    backgroundColor: colors.warningSoft,
  },
  text: { flex: 1, pointerEvents: 'none' },
  words: { ...type.tag, color: colors.warningInk },
  button: { minHeight: HEIGHT, borderRadius: radius.field },
});
