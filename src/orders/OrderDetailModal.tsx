import { StyleSheet, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { FailedState, LoadingState } from '../foundation/kit/LoadState';
import { Modal } from '../foundation/kit/Modal';
import { Text } from '../foundation/kit/Text';
import { colors, fonts, SCREEN_X } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';
import { useOrderDetail } from './useOrderDetail';

type Props = {
  orderId: number | null;
  visible: boolean;
  onClose: () => void;
  /** After each change that was saved. */
  onOrderUpdated?: () => void;
};

/** One order in full. */
export function OrderDetailModal({ orderId, visible, onClose }: Props) {
  return (
    <Modal visible={visible && !!orderId} animationType="slide" onRequestClose={onClose}>
      {!!orderId && <Sheet key={orderId} orderId={orderId} onClose={onClose} />}
    </Modal>
  );
}

function Sheet({ orderId, onClose }: { orderId: number; onClose: () => void }) {
  const insets = useInsets();
  const { detail, error, loading, reload } = useOrderDetail(orderId);
  return (
    <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      <View style={styles.header}>
        <IconButton icon="arrow-left" label="Back" size={44} onPress={onClose} />
        <Text accessibilityRole="header" style={styles.title}>
          {detail?.order.order_no ?? `Order #${orderId}`}
        </Text>
      </View>
      {loading ? (
        <LoadingState text="Loading order details…" />
      ) : (
        !detail && <FailedState message={error} onRetry={reload} />
      )}
      {detail && <Text style={styles.summary}>{detail.order.items_summary}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: SCREEN_X, height: 60 },
  title: { fontFamily: fonts.bodyBold, fontSize: 18, color: colors.text },
  summary: { padding: SCREEN_X, fontFamily: fonts.bodyMedium, fontSize: 15, color: colors.text },
});
