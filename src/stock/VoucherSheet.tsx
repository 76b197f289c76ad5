import { ScrollView, StyleSheet, View } from 'react-native';
import { ItemName } from '../factory/parts/ItemName';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { Icon } from '../foundation/kit/Icon';
import { LoadingOrFailedState } from '../foundation/kit/LoadState';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/texts/amounts';
import { colors, radius, SCREEN_X, type } from '../foundation/look/tokens';
import { usePageData } from '../foundation/data/usePageData';
import { plainQty } from './godownRows';
import { fetchTransferVoucher, type TransferVoucher } from './godowns';

type Props = { voucher: TransferVoucher; onClose: () => void };

export function VoucherSheet({ voucher, onClose }: Props) {
  const { id, no, at, from, to, qty } = voucher;
  const page = usePageData({ active: true, params: id, read: fetchTransferVoucher, fallbackError: '' });
  const staff = page.data?.staff || voucher.staff;
  const note = page.data?.note || voucher.note;
  return (
    <BottomSheet visible onClose={onClose}>
      <SheetHeader title={no} subtitle={at || 'Transfer Voucher'} onClose={onClose} />
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        <View style={styles.route}>
          <Place title="FROM" name={from} />
          <Icon name="arrow-right" size={22} color={colors.primary} />
          <Place title="TO" name={to} />
        </View>
        {!!staff && <Text style={styles.fact}>Authorized Staff: {staff}</Text>}
        {!!note && <Text style={styles.fact}>Reason / Note: {note}</Text>}
        <Text accessibilityRole="header" style={styles.title}>
          Items Transferred
        </Text>
        {(page.error || page.data?.lines.length === 0) && (
          <Text style={styles.fact}>Total {qty} Kg transferred.</Text>
        )}
        {page.data ? (
          page.data.lines.map((line, nth) => (
            <View key={nth} style={styles.line}>
              <ItemName item={line} style={styles.name} />
              <View>
                <Text style={styles.qty}>
                  {plainQty(line.qty)} {line.unit}
                </Text>
                {line.rate > 0 && (
                  <Text style={styles.rate}>
                    @{rupees(line.rate)}/{line.unit}
                  </Text>
                )}
              </View>
            </View>
          ))
        ) : (
          <LoadingOrFailedState
            problem={page.error}
            loading="Loading voucher details…"
            onRetry={page.retry}
          />
        )}
        <View style={[styles.line, styles.total]}>
          <Text style={styles.title}>Total Weight</Text>
          <Text style={styles.qty}>{qty.toFixed(1)} Kg</Text>
        </View>
      </ScrollView>
    </BottomSheet>
  );
}

const Place = ({ title, name }: { title: string; name: string }) => (
  <View style={styles.place}>
    <Text style={styles.way}>{title}</Text>
    <Text style={styles.title}>{name}</Text>
  </View>
);

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 10, padding: SCREEN_X },
  route: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceMuted,
  },
  place: { flex: 1, gap: 2 },
  fact: { ...type.text, color: colors.textSecondary },
  title: { ...type.heading, color: colors.text },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  name: { flex: 1, ...type.name, lineHeight: 20 },
  qty: { ...type.price, color: colors.text, textAlign: 'right' },
  rate: { ...type.label, color: colors.textMuted, textAlign: 'right' },
  way: { ...type.tag, color: colors.textMuted },
  total: { justifyContent: 'space-between', borderBottomWidth: 0 },
});
