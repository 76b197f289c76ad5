import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { usePageToast } from '../foundation/alerts/usePageToast';
import { previousDataStyle } from '../foundation/look/formStyles';
import { EmptyState } from '../foundation/kit/EmptyState';
import { ROSE } from '../foundation/kit/kitColors';
import { KpiStrip } from '../foundation/kit/KpiStrip';
import { MoneyHeader } from '../foundation/kit/MoneyHeader';
import { PageList, panelItems } from '../foundation/kit/PageList';
import { SearchInput } from '../foundation/kit/SearchInput';
import { SoftButton } from '../foundation/kit/SoftButton';
import { TabPills } from '../foundation/kit/TabPills';
import { TxRow } from '../foundation/kit/TxRow';
import { rupees } from '../foundation/texts/amounts';
import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import { joinWithDots } from '../foundation/texts/text';
import { colors, SECTION_Y } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import { useUnfinishedPurchaseBill } from './billEditor/unfinishedPurchaseBill';
import { PurchaseEditor } from './billEditor/PurchaseEditor';
import { blankSeed, type PurchaseSeed, seedFromScan } from './billEditor/purchaseSeed';
import { ReadyScanBanner } from './billPhoto/ReadyScanBanner';
import { ScanProgressCard } from './billPhoto/ScanProgressCard';
import { type FinishedScan, useBillScan } from './billPhoto/useBillScan';
import { billStatus, isPurchaseBillDue, purchaseBillDay, purchaseBillPhotoUrl } from './billStatus';
import { PurchaseDetailSheet } from './PurchaseDetailSheet';
import type { PurchaseBill } from './purchaseRecords';
import { usePurchaseInit } from './usePurchaseInit';
import { usePurchaseList } from './usePurchaseList';

type Props = {
  /** Whether this page is the visible one. */
  active: boolean;
  onBack: () => void;
};

const TOAST_MS = 4500;

type Filter = 'all' | 'due' | 'paid';
const IS_SHOWN: Record<Filter, (bill: PurchaseBill) => boolean> = {
  all: () => true,
  due: isPurchaseBillDue,
  paid: (bill) => !isPurchaseBillDue(bill),
};

const subtitleOf = (bill: PurchaseBill): string =>
  joinWithDots(
    bill.voucherNo,
    purchaseBillDay(bill),
    bill.supplierBillNo && `Bill ${bill.supplierBillNo}`,
    purchaseBillPhotoUrl(bill) && 'Photo',
  );

/** The purchases page: lists suppliers' bills and adds new ones, by hand or from a photo. */
export function PurchasesScreen({ active, onBack }: Props) {
  const list = usePurchaseList(active);
  const lists = usePurchaseInit(active);
  const [filter, setFilter] = useState<Filter>('all');
  const [opened, setOpened] = useState<PurchaseBill | null>(null);
  const [seed, setSeed] = useState<PurchaseSeed | null>(null);
  const [toast, showToast] = usePageToast(TOAST_MS);

  const unfinishedBill = useUnfinishedPurchaseBill();
  const scan = useBillScan({
    active,
    ensureInit: lists.ensure,
    mayOpen: active && !opened && !seed && !unfinishedBill,
    onOpen: openScan,
  });
  const scanOpenings = useLatestOnlyGuard();

  function open(next: PurchaseSeed): void {
    scanOpenings.drop();
    setSeed(next);
  }

  async function openScan({ bill, photo }: FinishedScan): Promise<boolean> {
    const isNewest = scanOpenings.startRequest();
    const init = await lists.ensure();
    if (!isNewest()) return false;
    setSeed(seedFromScan(bill, init, photo));
    return true;
  }

  function refresh(): void {
    list.refresh();
    void lists.reload();
  }

  const { bills, stats } = list.data ?? {};
  const shown = bills?.filter(IS_SHOWN[filter]);
  const figures = stats ?? { count: 0, total: 0, paid: 0, balance: 0 };
  const amount = (value: number): string => (stats ? rupees(value) : '–');
  const isFormer = list.isPreviousData && !!bills;
  const due = bills?.filter(isPurchaseBillDue).length;
  return (
    <View style={styles.page}>
      <MoneyHeader
        title="Purchases"
        subtitle={bills && `${figures.count || bills.length} bills`}
        onBack={onBack}
      >
        <SoftButton icon="camera" text="Scan" disabled={!!scan.progress} onPress={scan.ask} />
        <SoftButton
          icon="plus"
          text="New"
          color={colors.white}
          background={colors.primary}
          onPress={() => {
            haptics.light();
            open(blankSeed(lists.init));
            // A colleague may have taken the next bill number meanwhile.
            void lists.reload();
          }}
        />
      </MoneyHeader>
      <PageList
        problem={list.error}
        head={
          <View style={styles.head}>
            {scan.offered && (
              <ReadyScanBanner
                bill={scan.offered.bill}
                onOpen={() => scan.open(scan.offered!)}
                onDismiss={() => scan.dismissScan(scan.offered!)}
              />
            )}
            <View style={isFormer && previousDataStyle}>
              <KpiStrip
                items={[
                  { label: 'Total Bought', value: amount(figures.total) },
                  { label: 'Paid', value: amount(figures.paid), tone: colors.success },
                  {
                    label: 'To Pay',
                    value: amount(figures.balance),
                    tone: figures.balance > 0 ? ROSE : undefined,
                  },
                ]}
              />
            </View>
            <SearchInput value={list.search} onChange={list.setSearch} placeholder="Supplier, bill number…" />
            <TabPills
              tabs={[
                { key: 'all', text: 'All' },
                { key: 'due', text: due ? `To Pay · ${due}` : 'To Pay' },
                { key: 'paid', text: 'Paid' },
              ]}
              value={filter}
              onChange={setFilter}
            />
          </View>
        }
        items={
          shown?.length === 0
            ? [
                <EmptyState
                  key="none"
                  icon="shopping-cart"
                  text={list.search ? 'No bill matches' : 'No purchase bills yet — Scan one or tap New'}
                />,
              ]
            : shown &&
              panelItems(
                shown.map((bill) => (
                  <TxRow
                    key={bill.id}
                    title={bill.supplierName || 'Supplier'}
                    sub={subtitleOf(bill)}
                    amount={bill.total}
                    status={billStatus(bill)}
                    onPress={() => {
                      haptics.selection();
                      setOpened(bill);
                    }}
                  />
                )),
              )
        }
        isPreviousData={isFormer}
        refreshing={list.refreshing}
        onRefresh={() => {
          refresh();
          scan.lookForUnseenScan();
        }}
        onRetry={list.reload}
      />
      {opened && (
        <PurchaseDetailSheet
          key={opened.id}
          bill={opened}
          ensureInit={lists.ensure}
          onEdit={(changed) => {
            setOpened(null);
            open(changed);
          }}
          onDeleted={({ id, voucherNo }) => {
            setOpened((now) => (now?.id === id ? null : now));
            showToast('success', `${voucherNo} deleted`);
            refresh();
          }}
          onUnanswered={refresh}
          onClose={() => setOpened(null)}
        />
      )}
      <PurchaseEditor
        active={active}
        seed={seed}
        init={lists.init}
        bills={list.all}
        onInitChange={lists.change}
        onInitWanted={() => void lists.reload()}
        onClose={() => setSeed(null)}
        onSaved={(message, token) => {
          setSeed((now) => (now?.token === token ? null : now));
          showToast('success', message);
          refresh();
        }}
        onUnanswered={refresh}
      />
      {scan.progress && <ScanProgressCard progress={scan.progress} active={active} />}
      {toast}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: SECTION_Y },
});
