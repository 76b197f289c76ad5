import { useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { Modal } from '../../foundation/kit/Modal';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { OutdatedStrip } from '../../foundation/kit/OutdatedStrip';
import { scrollIntoView } from '../../foundation/kit/scrollIntoView';
import { isTablet } from '../../foundation/look/tablet';
import { clockLabel, readServerTime } from '../../foundation/texts/time';
import { colors, SCREEN_X, SECTION_Y } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import type { Order } from '../../foundation/records/orderRecords';
import { ActionBar } from './ActionBar';
import { CustomerCard } from './CustomerCard';
import { ItemsCard } from './ItemsCard';
import { BagCard, PackerCard } from './PackerCards';
import { QuickBar } from './QuickBar';
import { RiderCard } from './RiderCard';
import { OrderStatusBadge } from './OrderStatusBadge';
import { TimelineCard } from './TimelineCard';
import { useOrderDetail } from './useOrderDetail';

type SheetProps = {
  orderId: number;
  onClose: () => void;
  /** Called when the order has changed or may have changed, so that the caller can load its own list again. */
  onOrderUpdated?: () => void;
};

type Props = Omit<SheetProps, 'orderId'> & { orderId: number | null; visible: boolean };

/** The detail page of one order, with everything that staff can do about it. */
export function OrderDetailModal({ orderId, visible, ...sheet }: Props) {
  return (
    <Modal visible={visible && !!orderId} animationType="slide" onRequestClose={sheet.onClose}>
      {!!orderId && <Sheet key={orderId} orderId={orderId} {...sheet} />}
    </Modal>
  );
}

const placedLabel = ({ channel, created_at }: Order): string => {
  const placed = readServerTime(created_at);
  return [channel.toUpperCase(), placed && clockLabel(placed)].filter(Boolean).join(' • ');
};

function Sheet({ orderId, onClose, onOrderUpdated }: SheetProps) {
  const insets = useInsets();
  const page = useRef<ScrollViewInstance>(null);
  const { data: detail, error, refreshing, refresh, reload } = useOrderDetail(orderId);
  const order = detail?.order;
  const changed = (): Promise<void> => {
    onOrderUpdated?.();
    return reload();
  };

  return (
    <View style={[styles.page, { paddingBottom: insets.bottom }]}>
      <MoneyHeader
        title={order?.order_no ?? `Order #${orderId}`}
        subtitle={order && placedLabel(order)}
        onBack={onClose}
      >
        {order && <OrderStatusBadge order={order} />}
      </MoneyHeader>
      {detail && order && (
        <>
          {!!error && <OutdatedStrip error={error} onRetry={refresh} />}
          <ScrollView ref={page} contentContainerStyle={styles.cards} keyboardShouldPersistTaps="handled">
            <View style={styles.column}>
              <CustomerCard order={order} lines={detail.items} onChanged={changed} />
              <PackerCard order={order} />
              {!!order.packing_photo_url && <BagCard photoUrl={order.packing_photo_url} />}
              <RiderCard
                order={order}
                lines={detail.items}
                onChanged={changed}
                onPickerShown={(picker) => scrollIntoView(picker, page.current)}
              />
            </View>
            <View style={styles.column}>
              <ItemsCard detail={detail} onChanged={changed} />
              <QuickBar seen={detail} onUpdated={onOrderUpdated} reload={reload} onClose={onClose} />
              {detail.timeline.length > 0 && <TimelineCard timeline={detail.timeline} />}
            </View>
          </ScrollView>
          <ActionBar seen={detail} onStepped={changed} />
        </>
      )}
      {!detail && (
        <LoadingOrFailedState
          problem={refreshing ? '' : error}
          loading="Loading order details…"
          onRetry={refresh}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  cards: { flexDirection: isTablet ? 'row' : 'column', gap: SECTION_Y, padding: SCREEN_X },
  column: { flexGrow: 1, flexShrink: 1, flexBasis: isTablet ? 0 : 'auto', gap: SECTION_Y },
});
