import { Pressable, StyleSheet, View } from 'react-native';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Hint } from '../../foundation/kit/Hint';
import { PageList, panelItems } from '../../foundation/kit/PageList';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { haptics } from '../../platform/haptics';
import type { SectionProps } from '../sections';
import { StatusWord } from '../StatusWord';
import { fetchCoupons } from '../storefrontClient';
import { useItemForm } from '../useItemForm';
import { couponLine, NEW_COUPON } from './couponForm';
import { CouponSheet } from './CouponSheet';

/** Lists the coupon codes that customers can use at the web store's checkout. */
export function CouponsSection({ active, addKey, showToast }: SectionProps) {
  const list = usePageData({ active, read: fetchCoupons, fallbackError: 'Could not load coupons' });
  const form = useItemForm(addKey, () => NEW_COUPON);

  const rows = list.data?.map((coupon) => (
    <Pressable
      key={coupon.id}
      accessibilityRole="button"
      accessibilityLabel={`Edit ${coupon.code}`}
      onPress={() => {
        haptics.selection();
        form.edit(coupon);
      }}
      style={({ pressed }) => [styles.row, pressed && { opacity: 0.6 }]}
    >
      <View style={styles.texts}>
        <Text style={styles.code}>{coupon.code}</Text>
        <Hint text={couponLine(coupon)} />
        {coupon.isTargeted && <Hint text={`Only for ${coupon.customerIds.length} chosen customers`} />}
      </View>
      <StatusWord on={coupon.live} />
    </Pressable>
  ));

  return (
    <>
      <PageList
        {...list.listProps}
        head={
          <Hint text="Codes customers type at the website checkout. Tap a coupon to change it or switch it off." />
        }
        items={
          rows?.length === 0
            ? [<EmptyState key="none" icon="tag" text="No coupons yet — tap + Coupon" />]
            : rows && panelItems(rows)
        }
      />
      {form.open && (
        <CouponSheet
          key={form.open.nth}
          coupon={form.open.item}
          showToast={showToast}
          onClose={form.close}
          onChanged={list.reload}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 12 },
  texts: { flex: 1, gap: 2 },
  code: { ...type.heading, color: colors.text },
});
