/*
 * Turns a scanned code, a typed name or a recent find into one open card, and lets staff sell or
 * count from it. Scans arrive through the code lookup and taps through `pick`; both end in
 * `showFound`, which fills the single `shown` state that decides which card is open. Fresh counts
 * are laid over the catalogue before anything reads it, so search results and product cards agree
 * on stock. A count starts in `startCount`, has the current figure reread by `readSystem`, and
 * comes back through `onCounted`. The selling, counting and browsing actions cancel a running code
 * lookup where its answer could replace what the user just chose.
 */
import { useContext, useDeferredValue, useEffect, useState } from 'react';
import { StatusBar, StyleSheet, View } from 'react-native';
import { usePageToast } from '../../foundation/alerts/usePageToast';
import { useFloatingButtonSpace, useHeaderPaddingRight } from '../../foundation/look/floatingButtonSpace';
import { IconButton } from '../../foundation/kit/IconButton';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { Text } from '../../foundation/kit/Text';
import { unitSuffix } from '../../foundation/texts/amounts';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { sameId } from '../../foundation/records/ids';
import { isGranted } from '../../foundation/session/permissions';
import { useUser } from '../../foundation/session/useUser';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import { useFreshCatalogue } from '../../catalogue/useFreshCatalogue';
import { haptics } from '../../platform/haptics';
import { usePOSStore } from '../../counter/cart/cartStore';
import { canAccess, OwnRightsContext } from '../../pages/access';
import { fetchPosCatalog, onCatalogUpdate } from '../../catalogue/catalogue';
import { productById } from '../../catalogue/productIndex';
import { filterProducts } from '../../catalogue/productSearch';
import { waitingStockCounts } from '../../products/waitingChanges';
import { ScannerCamera } from '../../scanner/ScannerCamera';
import { AdjustStockSheet, type CountTarget } from './AdjustStockSheet';
import {
  addToRecent,
  applyCounts,
  currentChoice,
  hasGrade,
  type LookedUpProduct,
  physicalStock,
  toLookedUpProduct,
} from './lookedUpProduct';
import { FoundList } from './FoundList';
import { LotCard } from './LotCard';
import { fetchFreshLot, type Lot } from './lots';
import { FoundProduct } from './FoundProduct';
import { RecentFinds } from './RecentFinds';
import { useCodeLookup } from './useCodeLookup';

type Props = {
  /** Whether this page is in front. */
  active: boolean;
  onBack: () => void;
};

/**
 * Stands for both "no catalogue yet" and "nothing searched", so the code below can treat products
 * as a list without null checks.
 */
const NONE: CatalogProduct[] = [];
const NO_COUNTS: ReadonlyMap<string, number> = new Map();
/**
 * The cut comes after filtering: 200 matches give the first 30 in the order the filter returns
 * them.
 */
const MAX_LISTED = 30;

/** Finds products by any code printed on them, or by name, and shows their rates, stock and purchase batches. */
export function ScanFindScreen({ active, onBack }: Props) {
  const insets = useInsets();
  const paddingRight = useHeaderPaddingRight();
  const floatingRoom = useFloatingButtonSpace();
  const user = useUser();
  const canSell = canAccess('pos', useContext(OwnRightsContext));
  const { catalogue } = useFreshCatalogue(active);
  const [counts, setCounts] = useState(NO_COUNTS);
  // Reserved goods stay reserved when a count is applied. A grade with 10 on hand and 8 in stock,
  // counted at 7, becomes 7 on hand and 8 + 7 - 10 = 5 in stock.
  const products = applyCounts(catalogue?.products ?? NONE, counts);
  const [search, setSearch] = useState('');
  // Deferred so that typing stays responsive while the whole catalogue is filtered. Trimming makes
  // a search of only spaces count as no search.
  const sought = useDeferredValue(search.trim());
  const [torch, setTorch] = useState(false);
  // One state for both kinds of card, so a lot and a product can never be open together. They are
  // told apart by their keys: a lot has `code`, a looked-up product has `gradeId`.
  const [shown, setShown] = useState<LookedUpProduct | Lot | null>(null);
  const [recent, setRecent] = useState<LookedUpProduct[]>([]);
  const [added, setAdded] = useState(0);
  const [target, setTarget] = useState<CountTarget | null>(null);
  const [toast, showToast] = usePageToast(3500);
  // `showFound` is a function declaration and therefore hoisted, which is why it can be passed
  // here before it appears.
  const finder = useCodeLookup({ products, onFind: showFound });

  useEffect(() => {
    // A new catalogue already includes the counts that were sent, so only those still waiting on the phone are kept.
    const read = (): void => void waitingStockCounts().then(setCounts, () => {});
    // Picks up counts that were already waiting when the screen opened. If reading them fails, the
    // counts held so far stay in place.
    read();
    // What the subscription returns becomes the effect's cleanup, run when the screen unmounts.
    return onCatalogUpdate(read);
  }, []);

  // As with pages, a permission that is not set counts as given.
  const canCount =
    !!user &&
    (user.role?.toLowerCase() === 'owner' ||
      user.permissions?.page_products === undefined ||
      isGranted(user.permissions, 'page_products'));

  const lot = shown && 'code' in shown ? shown : null;
  const find = shown && 'gradeId' in shown ? shown : null;
  // Worked out again on every render instead of being stored, so an open product card follows new
  // prices and counts.
  const choice = find && currentChoice(find, products);

  function showFound(found: LookedUpProduct | Lot): void {
    // A lot from the phone's cache does not include a count that is still waiting to be sent.
    const stock = 'code' in found ? counts.get(String(found.quality_id)) : undefined;
    // Compared with undefined because a count of 0 is a real count. A lot listed with stock 20
    // whose grade was counted at 18 is shown with 18, on a copy that leaves the found object
    // unchanged.
    setShown(stock === undefined ? found : { ...found, stock });
    if ('gradeId' in found) setRecent((before) => addToRecent(before, found));
  }

  // Null comes from a product without grades; tapping one in the list does nothing.
  function pick(found: LookedUpProduct | null): void {
    if (!found) return;
    haptics.selection();
    finder.cancel();
    // Empties the result list too, so the camera is free again once the card is closed.
    setSearch('');
    showFound(found);
  }

  function scanNext(): void {
    haptics.selection();
    finder.cancel();
    setShown(null);
  }

  function addToSale(): void {
    if (!choice) return;
    haptics.medium();
    const { product, grade, pack, grams, qty } = choice;
    // `getState()` reads the store without subscribing, so changes to the cart do not render this
    // screen again. The item is exactly what the card shows, because both use `choice`.
    usePOSStore.getState().addItemWithDetails(product, grade, pack, grams, qty);
    setAdded((before) => before + 1);
  }

  /** Reloads the lot on the screen, because goods may have been sold or counted since it was listed. */
  async function reloadLot(shownLot: Lot): Promise<number | undefined> {
    const fresh = await fetchFreshLot(shownLot.code);
    // Compared by identity: if another card was opened, or a count replaced this lot with a copy
    // while the request ran, the late answer must not overwrite it.
    if (fresh) setShown((now) => (now === shownLot ? fresh : now));
    // Returned even when the screen has moved on, because the count form needs the figure itself.
    // Undefined when no lot came back.
    return fresh?.stock;
  }

  /** Opens the form for a count. */
  function startCount(): void {
    haptics.medium();
    finder.cancel();
    if (lot) {
      const { product_id, product_name, quality_name, unit, code, quality_id } = lot;
      // Avoids saying the same name twice: "Kaju · W240" for a named grade, but just "Kaju" when
      // the grade has no name or repeats the product's.
      const label =
        quality_name && quality_name !== product_name ? `${product_name} · ${quality_name}` : product_name;
      setTarget({
        productId: product_id,
        qualityId: quality_id,
        label,
        unit,
        note: `Scan & Find count · batch ${code}`,
      });
    } else if (choice) {
      const { product, grade } = choice;
      setTarget({
        productId: Number(product.id),
        qualityId: Number(grade.id),
        label: `${product.name} · ${grade.quality_name}`,
        unit: unitSuffix(product.unit, product.is_weight),
        note: 'Scan & Find count',
      });
    }
  }

  /**
   * Reads the stock again from where the page has it. A product's record may leave out what is reserved for orders, and
   * the difference would look like a sale.
   */
  async function readSystem({ productId, qualityId }: CountTarget): Promise<number | undefined> {
    if (lot) return reloadLot(lot);
    // The waiting counts are read again instead of taken from `counts`, so that both halves are
    // current. If either read fails, the whole call rejects.
    const [fresh, waiting] = await Promise.all([fetchPosCatalog(true), waitingStockCounts()]);
    const product = productById(applyCounts(fresh.products, waiting), productId);
    const grade = product?.qualities.find(({ id }) => sameId(id, qualityId));
    // Undefined means the product or grade is not in the catalogue, which differs from a stock of
    // 0.
    return grade && physicalStock(grade);
  }

  function onCounted(countedTarget: CountTarget, qty: number, queued: boolean): void {
    // Closes the form only if it still belongs to this count; a form opened since then stays.
    setTarget((now) => (now === countedTarget ? null : now));
    // A new Map, since React ignores a state value that is the same object and `NO_COUNTS` is
    // shared. The key is a string because `applyCounts` looks grades up that way.
    setCounts((before) => new Map(before).set(String(countedTarget.qualityId), qty));
    // A lot carries its own stock and is not derived from `products`, so it needs the new figure
    // separately. An open product card gets it through `counts`.
    setShown((now) =>
      now && 'code' in now && now.quality_id === countedTarget.qualityId ? { ...now, stock: qty } : now,
    );
    if (queued) showToast('info', 'Count saved on this phone — it syncs when the internet is back.');
    else showToast('success', 'Stock updated.');
  }

  function openProduct({ product_id, quality_id }: Lot): void {
    const product = productById(products, product_id);
    // The grade is checked as well as the product, since without it `currentChoice` would find
    // nothing to show. No pack is given, so the card opens with the default choice.
    if (product && hasGrade(product, quality_id)) pick({ product, gradeId: quality_id });
    else showToast('info', 'This product is not in the catalog on this phone yet.');
  }

  const found = sought ? filterProducts(products, 'all', sought).slice(0, MAX_LISTED) : NONE;
  // A lot brings only ids and names; its picture and sellable stock come from the catalogue and
  // are missing if the product is not there.
  const lotProduct = lot && productById(products, lot.product_id);
  // Category ids without a match in the catalogue are dropped, so no empty part appears between
  // the dots.
  const categories = choice?.product.category_ids
    .map((category) => catalogue?.categories.find(({ id }) => id === category)?.name)
    .filter(Boolean)
    .join(' · ');

  return (
    <View style={[styles.page, { paddingTop: insets.top + 10 }]}>
      {/* Only for the dark page itself: the cards over it are white. */}
      {active && !choice && !lot && <StatusBar barStyle="light-content" />}
      <View style={[styles.head, { paddingRight }]}>
        <IconButton
          icon="arrow-left"
          label="Back"
          size={48}
          color={colors.white}
          background={colors.glass}
          onPress={onBack}
        />
        <View style={styles.search}>
          <SearchInput value={search} onChange={setSearch} placeholder="Or type a product name…" />
        </View>
      </View>
      <View style={styles.middle}>
        {active && (
          <ScannerCamera
            torch={torch}
            onTorch={setTorch}
            flash={finder.flash}
            pendingCode={finder.pendingCode}
            hint="Point at the pack sticker or barcode"
            permissionTitle="Camera needed to scan"
            why="Allow the camera to read pack stickers. You can still search by name below."
            permissionButton="Allow Camera"
            asksPermissionOnOpen
            onCode={(code) => {
              // While a count is being entered, detected codes are ignored.
              if (!target) finder.onDetected(code);
            }}
          />
        )}
        {!!finder.problem && (
          <Text accessibilityRole="alert" style={styles.miss}>
            {finder.problem}
          </Text>
        )}
        {found.length > 0 && <FoundList products={found} onPick={(one) => pick(toLookedUpProduct(one))} />}
      </View>
      <View style={[styles.foot, { paddingRight: floatingRoom }]}>
        {recent.length > 0 && (
          <RecentFinds
            finds={recent}
            onPick={(one) => {
              finder.cancel();
              // Set directly instead of through `pick`, so reopening a recent find does not
              // reorder the row under the user's finger.
              setShown(one);
            }}
          />
        )}
      </View>

      {choice && find && (
        <FoundProduct
          choice={choice}
          pack={find.packId === undefined ? null : choice.pack}
          categories={categories}
          added={added}
          canCount={canCount}
          onGrade={({ id }) => setShown({ ...find, gradeId: id, packId: undefined })}
          onPack={({ pack_id }) => setShown({ ...find, packId: pack_id })}
          onLot={(one) => {
            haptics.selection();
            // The listed lot appears at once and is refreshed in the background. If the refresh
            // fails, the listed one simply stays.
            showFound(one);
            void reloadLot(one).catch(() => {});
          }}
          onCount={startCount}
          onAdd={canSell ? addToSale : undefined}
          onNext={scanNext}
        />
      )}
      {lot && (
        <LotCard
          lot={lot}
          picture={lotProduct?.image_url}
          sellable={lotProduct?.qualities.find(({ id }) => sameId(id, lot.quality_id))?.stock}
          canCount={canCount}
          onCount={startCount}
          onProduct={() => openProduct(lot)}
          onNext={scanNext}
        />
      )}
      {target && (
        <AdjustStockSheet
          {...target}
          known={lot ? lot.stock : choice ? physicalStock(choice.grade) : 0}
          readSystem={() => readSystem(target)}
          onClose={() => setTarget(null)}
          onSaved={(qty, queued) => onCounted(target, qty, queued)}
        />
      )}
      {toast}
    </View>
  );
}

/**
 * `miss` floats over the camera instead of pushing it down, and `foot` keeps its minimum height
 * without recent finds, so the camera area does not jump when the first one arrives.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.night },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingLeft: SCREEN_X,
    paddingBottom: 10,
  },
  search: { flex: 1 },
  middle: { flex: 1, overflow: 'hidden' },
  miss: {
    position: 'absolute',
    top: 10,
    left: SCREEN_X,
    right: SCREEN_X,
    padding: 12,
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.warning,
    ...type.heading,
    color: colors.white,
  },
  foot: { minHeight: 84, justifyContent: 'center' },
});
