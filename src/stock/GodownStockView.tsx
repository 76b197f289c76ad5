import { useDeferredValue, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fetchPosCatalog } from '../catalogue/catalogue';
import { lookupBarcode } from '../catalogue/scannedCode';
import { showErrorAlert } from '../foundation/alerts/alertStore';
import { rowColumns } from '../foundation/look/cardColumns';
import { useBottomBarPadding } from '../foundation/look/floatingButtonSpace';
import { BigButton } from '../foundation/kit/BigButton';
import { EmptyState } from '../foundation/kit/EmptyState';
import { IconButton } from '../foundation/kit/IconButton';
import { KpiStrip } from '../foundation/kit/KpiStrip';
import { LoadingOrFailedState } from '../foundation/kit/LoadState';
import { LongList } from '../foundation/kit/LongList';
import { MoneyHeader } from '../foundation/kit/MoneyHeader';
import { OutdatedStrip } from '../foundation/kit/OutdatedStrip';
import { Pill } from '../foundation/kit/Pill';
import { ScrollRow } from '../foundation/kit/ScrollRow';
import { SearchBand } from '../foundation/kit/SearchBand';
import { StateBadge } from '../foundation/kit/StateBadge';
import { useBackButton } from '../foundation/kit/useBackButton';
import { rupees } from '../foundation/texts/amounts';
import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import { describeError } from '../foundation/requests/failures';
import { colors, SCREEN_X } from '../foundation/look/tokens';
import { runUnlessLocked } from '../foundation/turns/useNamedLock';
import { usePageData } from '../foundation/data/usePageData';
import type { CodeKind } from '../platform/Camera';
import { haptics } from '../platform/haptics';
import { ScanCodeModal } from '../scanner/ScanCodeModal';
import { AuditSheet } from './AuditSheet';
import {
  countStockRows,
  emptyStockText,
  filterStock,
  type GodownStockFilter,
  stockCategories,
  stockTotals,
} from './godownRows';
import { fetchGodownStock, findSack, type Godown, type GodownStock, type Sack } from './godowns';
import { GoodsTransferSheet } from './GoodsTransferSheet';
import { NewSackSheet } from './NewSackSheet';
import { printSticker } from './printSticker';
import { SackSheet } from './SackSheet';
import { StockCard } from './StockCard';
import { parseTagCode } from './tagCode';

type Props = {
  active: boolean;
  godown: Godown;
  godowns: Godown[];
  onBack: () => void;
  onPrintTags: () => void;
  /**
   * Goes up whenever stock has changed, and makes this view reload. The page counts the changes, because a slow
   * transfer may finish after this view was closed and opened again.
   */
  changes: number;
  onChanged: () => void;
};

type Sheet =
  | { kind: 'scan' }
  | { kind: 'count'; qualityId: number }
  | { kind: 'move'; qualityId?: number }
  | { kind: 'new sack'; code: string }
  | { kind: 'sack'; sack: Sack };

const NONE: GodownStock[] = [];
const keyOf = ({ quality_id }: GodownStock) => quality_id;
const KINDS: CodeKind[] = ['qr', 'ean13', 'ean8', 'code128', 'code39'];
const FILTERS: { key: GodownStockFilter; text: string }[] = [
  { key: 'in_stock', text: 'In Stock' },
  { key: 'low_stock', text: '⚠️ Low Stock' },
  { key: 'out_of_stock', text: 'Out of Stock' },
  { key: 'all', text: 'All' },
];

export function GodownStockView({ active, godown, godowns, onBack, onPrintTags, changes, onChanged }: Props) {
  useBackButton(
    'inside',
    () => {
      onBack();
      return true;
    },
    active,
  );
  const page = usePageData({
    active,
    params: changes,
    read: () => fetchGodownStock(godown.id),
    fallbackError: '',
  });
  const rows = page.data ?? NONE;
  const [picked, setPicked] = useState<GodownStockFilter | null>(null);
  const [category, setCategory] = useState('');
  const [search, setSearch] = useState('');
  const [sheet, setSheet] = useState<Sheet | null>(null);
  const [isFinding, setFinding] = useState(false);
  const scans = useLatestOnlyGuard();
  const footRoom = useBottomBarPadding();

  const inStock = countStockRows(rows, 'in_stock');
  const filter = picked ?? (inStock ? 'in_stock' : 'all');
  const wanted = useDeferredValue({ filter, category, search });
  const totals = stockTotals(rows);
  const counted = sheet?.kind === 'count' && rows.find((row) => row.quality_id === sheet.qualityId);

  function showAll(): void {
    setPicked(null);
    setCategory('');
    setSearch('');
  }
  /** After a failure the search and filters stay, because the user will try the same item again. */
  const onStockChanged = (isDone: boolean): void => {
    if (isDone) showAll();
    onChanged();
  };

  function open(next: Sheet): void {
    scans.drop();
    setFinding(false);
    setSheet(next);
  }
  /** Closes the sheet, unless another one was opened since, for example while a request was running. */
  const close = (): void => setSheet((now) => (now === sheet ? null : now));

  async function openScanned(scanned: string, isWanted: () => boolean): Promise<void> {
    const code = parseTagCode(scanned);
    if (code) {
      const sack = await findSack(code);
      if (isWanted()) setSheet(sack ? { kind: 'sack', sack } : { kind: 'new sack', code });
      return;
    }
    // The stock list has no barcodes. So look up the product with this barcode, and search the list for its name.
    const catalogue = await fetchPosCatalog().catch(() => null);
    const product = await lookupBarcode(scanned, catalogue?.products ?? []);
    if (!isWanted()) return;
    setSearch(product?.name ?? scanned);
    setPicked('all');
    setCategory('');
  }

  async function onScanned(scanned: string): Promise<void> {
    close();
    haptics.success();
    const isWanted = scans.startRequest();
    setFinding(true);
    await openScanned(scanned, isWanted).catch((error: unknown) => {
      if (!isWanted()) return;
      haptics.error();
      showErrorAlert('Tag Lookup Error', describeError(error, 'Could not read tag details.'));
    });
    if (isWanted()) setFinding(false);
  }

  const draw = (row: GodownStock) => (
    <StockCard
      row={row}
      onCount={({ quality_id }) => {
        haptics.medium();
        open({ kind: 'count', qualityId: quality_id });
      }}
      onMove={({ quality_id }) => open({ kind: 'move', qualityId: quality_id })}
      // Ignores a second tap on the same grade. Stickers of other grades wait until the printer is free.
      onLabel={(one) => void runUnlessLocked(`sticker of ${one.quality_id}`, () => printSticker(one))}
    />
  );

  return (
    <View style={styles.page}>
      <MoneyHeader
        title={godown.name}
        subtitle={page.data && `${rows.length} items · ${inStock} in stock`}
        onBack={onBack}
        mark={godown.isShop && <StateBadge text="Shop" tone={colors.successStrong} />}
      >
        <IconButton icon="printer" label="Print blank sack tags" size={44} onPress={onPrintTags} />
        <IconButton
          icon="repeat"
          label="Transfer stock"
          size={44}
          onPress={() => {
            haptics.medium();
            open({ kind: 'move' });
          }}
        />
      </MoneyHeader>
      <SearchBand value={search} onChange={setSearch} placeholder={`Search ${godown.name} items…`} />
      {page.data && (
        <View>
          <ScrollRow contentContainerStyle={styles.pills}>
            {FILTERS.map(({ key, text }) => (
              <Pill
                key={key}
                big
                text={`${text} (${countStockRows(rows, key)})`}
                on={filter === key}
                color={key === 'low_stock' && filter === key ? colors.warning : undefined}
                onPress={() => setPicked(key)}
              />
            ))}
            {stockCategories(rows).map((name) => (
              <Pill
                key={name}
                big
                text={name}
                on={category === name}
                onPress={() => setCategory(category === name ? '' : name)}
              />
            ))}
          </ScrollRow>
        </View>
      )}
      {!!page.data && !!page.error && <OutdatedStrip error={page.error} onRetry={page.refresh} />}
      <LongList
        items={filterStock(rows, wanted)}
        keyOf={keyOf}
        renderItem={draw}
        columns={rowColumns}
        scrollToTopKey={JSON.stringify(wanted)}
        refreshing={page.refreshing}
        onRefresh={() => {
          showAll();
          page.refresh();
        }}
        header={
          page.data && (
            <View style={styles.totals}>
              <KpiStrip
                items={[
                  { label: 'In Stock', value: String(inStock) },
                  { label: 'Total Qty', value: `${totals.qty.toFixed(1)} Kg` },
                  { label: 'Valuation', value: rupees(totals.value) },
                ]}
              />
            </View>
          )
        }
        empty={
          page.data ? (
            <EmptyState icon="inbox" title="No matching products" text={emptyStockText(wanted)} />
          ) : (
            <LoadingOrFailedState
              title="Could not load inventory for this location."
              problem={page.error}
              loading="Loading warehouse inventory…"
              onRetry={page.retry}
            />
          )
        }
      />
      <View style={[styles.foot, footRoom]}>
        <BigButton
          icon="maximize"
          text="SCAN"
          label="Scan a sack tag or barcode"
          busy={isFinding}
          busyText="Looking it up…"
          onPress={() => open({ kind: 'scan' })}
        />
      </View>

      <ScanCodeModal
        visible={sheet?.kind === 'scan'}
        title="Scan Sack Tag or Barcode"
        why="Camera permission is required to scan QR codes and barcodes."
        hint="Point camera at the warehouse QR tag or product barcode"
        kinds={KINDS}
        onCode={(code) => void onScanned(code)}
        onClose={close}
      />
      {counted && (
        <AuditSheet
          key={counted.quality_id}
          godown={godown}
          row={counted}
          onClose={() => {
            close();
            // The form may have shown newer stock.
            page.refresh();
          }}
          onSaved={(qty) => {
            close();
            page.change((now) =>
              now.map((row) => (row.quality_id === counted.quality_id ? { ...row, qty } : row)),
            );
            onChanged();
          }}
        />
      )}
      {sheet?.kind === 'move' && (
        <GoodsTransferSheet
          godowns={godowns}
          from={godown.id}
          qualityId={sheet.qualityId}
          onClose={close}
          onChanged={onStockChanged}
        />
      )}
      {sheet?.kind === 'new sack' && (
        <NewSackSheet
          code={sheet.code}
          godown={godown}
          rows={page.data}
          problem={page.error}
          onRetry={page.retry}
          onClose={close}
          onSaved={() => onStockChanged(true)}
        />
      )}
      {sheet?.kind === 'sack' && (
        <SackSheet sack={sheet.sack} godowns={godowns} onClose={close} onChanged={onStockChanged} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  pills: { gap: 8, paddingHorizontal: SCREEN_X, paddingBottom: 10, backgroundColor: colors.surface },
  totals: { paddingHorizontal: 8, paddingTop: 8 },
  foot: {
    paddingLeft: SCREEN_X,
    paddingVertical: 10,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
});
