import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmptyState } from '../foundation/kit/EmptyState';
import { IconButton } from '../foundation/kit/IconButton';
import { KpiStrip } from '../foundation/kit/KpiStrip';
import { MoneyHeader } from '../foundation/kit/MoneyHeader';
import { PageList } from '../foundation/kit/PageList';
import { TabPills } from '../foundation/kit/TabPills';
import { rupees } from '../foundation/texts/amounts';
import { colors } from '../foundation/look/tokens';
import { usePageData } from '../foundation/data/usePageData';
import { useObjectState } from '../foundation/data/useObjectState';
import { haptics } from '../platform/haptics';
import { BlankTagsSheet, DEFAULT_TAG_RUN } from './BlankTagsSheet';
import { GodownCard } from './GodownCard';
import { fetchGodowns, fetchTransferVouchers, type TransferVoucher } from './godowns';
import { GodownStockView } from './GodownStockView';
import { GoodsTransferSheet } from './GoodsTransferSheet';
import { VoucherCard } from './VoucherCard';
import { VoucherSheet } from './VoucherSheet';

type Sheet = { kind: 'tags' | 'transfer' } | { kind: 'voucher'; voucher: TransferVoucher };

type Props = {
  /** Whether this page is in front. */
  active: boolean;
  onBack: () => void;
};

async function fetchGodownsAndTransfers(_: undefined, forceRefresh: boolean) {
  const [overview, transfers] = await Promise.all([
    fetchGodowns(forceRefresh),
    fetchTransferVouchers(forceRefresh),
  ]);
  return { ...overview, transfers };
}

/** Stock of the shop and its godowns, and the transfers between them. */
export function GodownsScreen({ active, onBack }: Props) {
  const page = usePageData({ active, read: fetchGodownsAndTransfers, fallbackError: '' });
  const { godowns = [], transfers = [], qty = 0, value = 0 } = page.data ?? {};
  const [tab, setTab] = useState<'godowns' | 'transfers'>('godowns');
  const [openId, setOpen] = useState<number | null>(null);
  const [sheet, setSheet] = useState<Sheet | null>(null);
  const [tagRun, enterTagRun] = useObjectState(DEFAULT_TAG_RUN);
  const [changes, setChanges] = useState(0);
  const opened = godowns.find(({ id }) => id === openId);
  const onStockChanged = (): void => {
    setChanges((before) => before + 1);
    void page.reload();
  };
  /** Closes the sheet, unless another one was opened since, for example while a request was running. */
  const close = (): void => setSheet((now) => (now === sheet ? null : now));

  const open = (id: number) => (): void => {
    haptics.light();
    setOpen(id);
  };
  const openSheet = (next: Sheet) => (): void => {
    haptics.medium();
    // A new object for each opening, so that `close` can tell two openings of the same sheet apart.
    setSheet({ ...next });
  };

  const cards =
    tab === 'godowns'
      ? godowns.map((godown) => <GodownCard key={godown.id} godown={godown} onPress={open(godown.id)} />)
      : transfers.map((voucher) => (
          <VoucherCard key={voucher.id} voucher={voucher} onPress={openSheet({ kind: 'voucher', voucher })} />
        ));
  const none =
    tab === 'godowns' ? (
      <EmptyState
        key="none"
        icon="archive"
        title="No godowns configured"
        text="Manage warehouses in the owner dashboard"
      />
    ) : (
      <EmptyState
        key="none"
        icon="repeat"
        title="No transfers recorded"
        text="Tap the swap button on top to transfer stock"
      />
    );

  return (
    <View style={styles.page}>
      {opened ? (
        <GodownStockView
          key={opened.id}
          active={active}
          godown={opened}
          godowns={godowns}
          onBack={() => setOpen(null)}
          onPrintTags={openSheet({ kind: 'tags' })}
          changes={changes}
          onChanged={onStockChanged}
        />
      ) : (
        <>
          <MoneyHeader
            title="Godowns & Stock"
            subtitle={page.data && `${godowns.length} Warehouses registered`}
            onBack={onBack}
          >
            <IconButton
              icon="printer"
              label="Print blank sack tags"
              size={44}
              onPress={openSheet({ kind: 'tags' })}
            />
            <IconButton
              icon="repeat"
              label="Transfer stock"
              size={44}
              disabled={!page.data}
              onPress={openSheet({ kind: 'transfer' })}
            />
          </MoneyHeader>
          <PageList
            problem={page.error}
            loading="Loading warehouse overview…"
            head={
              <View style={[styles.head, !page.data && styles.unknown]}>
                <KpiStrip
                  items={[
                    { label: 'Warehouses', value: String(godowns.length) },
                    { label: 'Total Qty', value: `${qty.toFixed(1)} Kg` },
                    { label: 'Total Value', value: rupees(value) },
                  ]}
                />
                <TabPills
                  tabs={[
                    { key: 'godowns', text: `Warehouses (${godowns.length})` },
                    { key: 'transfers', text: `Stock Transfers (${transfers.length})` },
                  ]}
                  value={tab}
                  onChange={setTab}
                />
              </View>
            }
            items={page.data && (cards.length ? cards : [none])}
            refreshing={page.refreshing}
            onRefresh={page.refresh}
            onRetry={page.retry}
          />
        </>
      )}
      {sheet?.kind === 'tags' && <BlankTagsSheet run={tagRun} onChange={enterTagRun} onClose={close} />}
      {sheet?.kind === 'transfer' && (
        <GoodsTransferSheet godowns={godowns} onClose={close} onChanged={onStockChanged} />
      )}
      {sheet?.kind === 'voucher' && <VoucherSheet voucher={sheet.voucher} onClose={close} />}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: 12 },
  unknown: { display: 'none' },
});
