import { useState } from 'react';
import { StyleSheet, type ViewInstance } from 'react-native';
import { BigButton } from '../../foundation/kit/BigButton';
import { IconButton } from '../../foundation/kit/IconButton';
import { Panel } from '../../foundation/kit/Panel';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { openTelephone } from '../../foundation/links/outsideLinks';
import { colors } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import type { Order, OrderItem } from '../../foundation/records/orderRecords';
import { assignedRiderOf, type DeliveryMethod, deliveryMethodOf } from '../orderFacts';
import { fetchRiders } from '../ordersClient';
import { sendOrderText } from '../sharing/orderTools';
import { detailStyles } from './detailStyles';
import { OrderStaffRow } from './OrderStaffRow';
import { RiderPicker } from './RiderPicker';

/** Shown for orders that are not delivered by the shop's own riders, unless a rider has been assigned all the same. */
const OTHERS: Partial<Record<DeliveryMethod, { title: string; hint: string }>> = {
  courier: { title: 'Courier', hint: 'A courier takes it. Print its label under Shipping Label.' },
  pickup: { title: 'Pickup', hint: 'The customer fetches it from the shop.' },
};

type Props = {
  order: Order;
  lines: OrderItem[];
  onChanged: () => Promise<void>;
  onPickerShown: (picker: ViewInstance) => void;
};

/** Shows who delivers the order, and lets staff assign another rider. */
export function RiderCard({ order, lines, onChanged, onPickerShown }: Props) {
  const [picking, setPicking] = useState(false);
  const riders = usePageData({
    active: true,
    read: fetchRiders,
    fallbackError: 'No riders could be loaded.',
  });
  const { name, mobile } = assignedRiderOf(order);
  const way = deliveryMethodOf(order);
  const other = name ? undefined : OTHERS[way];

  return (
    <Panel
      title={other?.title ?? 'Delivery Rider'}
      aside={
        (way !== 'courier' || !!name) && (
          <SoftButton
            icon="user-plus"
            text={name ? 'Reassign' : 'Assign Rider'}
            onPress={() => setPicking(!picking)}
          />
        )
      }
    >
      {name ? (
        <OrderStaffRow name={name} note={mobile ? `Phone: ${mobile}` : 'Active Delivery Boy'}>
          {!!mobile && (
            <>
              <IconButton
                icon="phone"
                label={`Call ${name}`}
                size={44}
                color={colors.primary}
                onPress={() => void openTelephone(mobile)}
              />
              <IconButton
                icon="message-circle"
                label={`WhatsApp ${name}`}
                size={44}
                color={colors.whatsappStrong}
                onPress={() => sendOrderText(order, lines, mobile)}
              />
            </>
          )}
        </OrderStaffRow>
      ) : (
        <Text style={detailStyles.hint}>
          {other?.hint ?? 'No rider assigned yet. Tap "Assign Rider" to dispatch.'}
        </Text>
      )}
      {!other && (
        <BigButton
          icon="whatsapp"
          set="fa5"
          text={name ? `Share Details to ${name} on WhatsApp` : 'Share Order Details to Rider on WhatsApp'}
          color={colors.whatsappStrong}
          style={styles.share}
          onPress={() => sendOrderText(order, lines, mobile)}
        />
      )}
      {picking && (
        <RiderPicker
          order={order}
          riders={riders.data}
          problem={riders.error}
          onRetry={riders.retry}
          onShown={onPickerShown}
          onAssigned={() => {
            setPicking(false);
            return onChanged();
          }}
        />
      )}
    </Panel>
  );
}

const styles = StyleSheet.create({ share: { marginTop: 12 } });
