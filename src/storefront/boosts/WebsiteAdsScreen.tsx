import { useDeferredValue, useState } from 'react';
import { type ScaledSize, StyleSheet, View } from 'react-native';
import { toggleProductBoost } from '../../catalogue/catalogue';
import { productById } from '../../catalogue/productIndex';
import { useCatalogue } from '../../catalogue/useCatalogue';
import { usePageToast } from '../../foundation/alerts/usePageToast';
import { previousDataStyle } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { IconButton } from '../../foundation/kit/IconButton';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { LongList } from '../../foundation/kit/LongList';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { OutdatedStrip } from '../../foundation/kit/OutdatedStrip';
import { useStableRowOrder } from '../../foundation/data/useStableRowOrder';
import { RefreshButton } from '../../foundation/kit/RefreshButton';
import { TabPills } from '../../foundation/kit/TabPills';
import { openOutsideLink, openWhatsApp } from '../../foundation/links/outsideLinks';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { describeError } from '../../foundation/requests/failures';
import { colors, FLOATING_BUTTON_SPACE } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { REPORT_RANGES } from '../reports/reportRanges';
import { useReport } from '../reports/useReport';
import { NO_PRODUCTS_HINT } from '../sections';
import { BoostCard } from './BoostCard';
import { BoostHead } from './BoostHead';
import { type BoostFilter, filterBoostProducts, productOfferText, RECOMMENDED_PAGE } from './boostRules';
import { type BoostProduct, boostReports } from './boostsClient';
import { BoostSheet } from './BoostSheet';
import { cardColumns } from '../../foundation/look/cardColumns';

type Props = { active: boolean; onBack: () => void };

const NONE: CatalogProduct[] = [];
const keyOf = ({ id }: BoostProduct): string => id;

/** With large letters, three cards side by side would break the words on their buttons. */
const boostColumns = ({ width, fontScale }: ScaledSize): number => cardColumns({ width: width / fontScale });

/** Chooses which products the web store recommends, and shows how often they are seen and ordered. */
export function WebsiteAdsScreen({ active, onBack }: Props) {
  const { report, subtitle, range, setRange, changeReport, ...page } = useReport({
    active,
    first: 'last_30d',
    about: 'Storefront Hub · /recommended',
    read: boostReports.fetchReport,
    fallbackError: 'Could not load website ads data.',
  });
  const [toast, showToast] = usePageToast();
  const [wanted, setWanted] = useState<BoostFilter>({ categoryId: '', show: 'all', search: '' });
  // Deferred, so that typing stays fast while the long list catches up.
  const listed = useDeferredValue(wanted);
  const [open, setOpen] = useState<BoostProduct | null>(null);
  const goods = useCatalogue()?.products ?? NONE;

  const products = useStableRowOrder(
    report ? filterBoostProducts(report.products, listed) : [],
    report?.products ?? [],
    keyOf,
    active && !page.refreshing && !page.showsPreviousData ? JSON.stringify([range, listed]) : '',
  );

  const change = (id: string, news: Partial<BoostProduct>): void =>
    changeReport((now) => ({
      ...now,
      products: now.products.map((product) => (product.id === id ? { ...product, ...news } : product)),
    }));

  async function toggle({ id, isBoosted: before }: BoostProduct): Promise<void> {
    haptics.medium();
    change(id, { isBoosted: !before });
    try {
      await toggleProductBoost(id, !before);
    } catch (error) {
      haptics.error();
      showToast('error', describeError(error, 'Could not update boost state.'));
      change(id, { isBoosted: before });
      return page.reload();
    }
    haptics.success();
    // Set again, because a report that was loaded meanwhile may have the old state.
    change(id, { isBoosted: !before });
  }

  function share(product: BoostProduct): void {
    haptics.light();
    void openWhatsApp(undefined, productOfferText(product), product.name);
  }

  async function openStore(): Promise<void> {
    haptics.light();
    if (!(await openOutsideLink(RECOMMENDED_PAGE))) showToast('error', 'Unable to open browser.');
  }

  function customise(product: BoostProduct): void {
    haptics.light();
    setOpen(product);
  }

  const draw = (product: BoostProduct) => (
    <View style={[styles.card, page.showsPreviousData && previousDataStyle]}>
      <BoostCard
        product={product}
        unit={productById(goods, product.id)?.unit}
        onToggle={toggle}
        onCustomise={customise}
        onShare={share}
      />
    </View>
  );

  function body() {
    const ranges = <TabPills tabs={[...REPORT_RANGES]} value={range} onChange={setRange} />;
    if (!report)
      return (
        <>
          <View style={styles.ranges}>{ranges}</View>
          <LoadingOrFailedState
            problem={page.error}
            loading="Loading Website Ads & Products..."
            onRetry={page.retry}
          />
        </>
      );
    return (
      <LongList
        items={products}
        keyOf={keyOf}
        renderItem={draw}
        columns={boostColumns}
        scrollToTopKey={JSON.stringify(listed)}
        header={
          <BoostHead
            report={report}
            showsPreviousData={page.showsPreviousData}
            wanted={wanted}
            onWant={setWanted}
            onOpenStore={() => void openStore()}
          >
            {ranges}
          </BoostHead>
        }
        empty={
          <EmptyState
            icon="package"
            title="No products found"
            text="Try changing your category, search, or status filter."
            hint={!report.products.length && NO_PRODUCTS_HINT}
          />
        }
        spaceBelow={FLOATING_BUTTON_SPACE}
        refreshing={page.refreshing}
        onRefresh={page.refresh}
      />
    );
  }

  return (
    <View style={styles.page}>
      <MoneyHeader title="Website Ads & Boost" subtitle={subtitle} onBack={onBack}>
        <IconButton icon="globe" label="Open the recommended page" onPress={() => void openStore()} />
        <RefreshButton
          busy={page.refreshing}
          onPress={() => {
            haptics.light();
            page.refresh();
          }}
          size={38}
        />
      </MoneyHeader>
      {!!report && !!page.error && <OutdatedStrip error={page.error} onRetry={page.refresh} />}
      {body()}
      {open && (
        <BoostSheet
          key={open.id}
          product={open}
          showToast={showToast}
          onClose={() => setOpen((now) => (now === open ? null : now))}
          onSaved={({ id }, boost) => change(id, { isBoosted: true, boost })}
          onChanged={page.reload}
        />
      )}
      {toast}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  card: { flex: 1 },
  ranges: { paddingHorizontal: 8, paddingTop: 12 },
});
