import { useDeferredValue, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { askAndWait } from '../../foundation/alerts/alertStore';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { FailedState } from '../../foundation/kit/LoadState';
import { LongList } from '../../foundation/kit/LongList';
import { OptionRow } from '../../foundation/kit/OptionRow';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { SearchBand } from '../../foundation/kit/SearchBand';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { rupees } from '../../foundation/texts/amounts';
import { isSameName } from '../../foundation/texts/wordSearch';
import type { PurchaseLine } from '../billEditor/purchaseLine';
import type { PackUnit, PurchaseProduct, TaxMode } from '../purchaseRecords';
import { type PurchasableItem, searchPurchasableItems, stockText } from '../search/itemSearch';
import { PickRow } from '../search/PickRow';
import {
  isItemEntryComplete,
  isItemEntryStarted,
  type ItemEntry,
  lineFromItemEntry,
  startItemEntry,
} from './itemEntry';
import { ItemEntryPanel } from './ItemEntryPanel';

type Props = {
  /** Undefined while they are not loaded. */
  products: PurchaseProduct[] | undefined;
  onRetry: () => void;
  nonGst: boolean;
  taxMode: TaxMode;
  /** The line whose item is being changed. Null to add lines until "Done" is pressed. */
  replaced: PurchaseLine | null;
  firstSearch: string;
  /** The item that is chosen when the sheet opens. */
  firstItem: PurchasableItem | null;
  packUnits: readonly PackUnit[];
  onPackUnits: (productId: number, units: PackUnit[]) => void;
  onAdd: (line: PurchaseLine) => void;
  onReplace: (line: PurchaseLine) => void;
  /** Called to add a product that the catalogue lacks. */
  onNewProduct: (name: string) => void;
  onClose: () => void;
};

const keyOf = ({ product, grade }: PurchasableItem): string => `${product.id}:${grade.id}`;

/** Lets staff choose products from the catalogue for the lines of a bill. The bill's editor closes the sheet. */
export function ItemPickerSheet({
  products,
  onRetry,
  replaced,
  firstSearch,
  firstItem,
  onAdd,
  onReplace,
  onNewProduct,
  onClose,
  ...bill
}: Props) {
  const [search, setSearch] = useState(firstSearch);
  const deferredSearch = useDeferredValue(search);
  const wanted = search.trim();
  const { nonGst } = bill;
  const [entry, setEntry] = useState<ItemEntry | null>(
    () => firstItem && startItemEntry(firstItem, replaced, nonGst),
  );
  /** A ref, so that the rows of the list do not render again with each typed letter. */
  const entryRef = useRef(entry);
  useEffect(() => {
    entryRef.current = entry;
  }, [entry]);
  const [addedNames, setAddedNames] = useState<string[]>([]);

  function finishLine(line: PurchaseLine): void {
    if (replaced) return onReplace(line);
    onAdd(line);
    setAddedNames((before) => [`${line.name} · ${line.grade}`, ...before]);
    setEntry(null);
    setSearch('');
  }

  /** Asks whether to add an item that was typed but not added, because it would be missing on the bill. */
  async function leaveEntry(next: () => void): Promise<void> {
    const begun = entryRef.current;
    if (begun && isItemEntryStarted(begun)) {
      const { product, grade } = begun.item;
      const answer = await askAndWait<'add' | 'drop'>({
        title: replaced ? 'Use This Item?' : 'Add This Item?',
        message: `${product.name} · ${grade.name} is not on the bill yet.`,
        answers: {
          ...(isItemEntryComplete(begun) && { add: replaced ? 'Use It' : 'Add It' }),
          drop: 'Leave It Out',
        },
        destructiveAnswer: 'drop',
        leave: 'Go On Typing',
      });
      if (!answer) return;
      if (answer === 'add') finishLine(lineFromItemEntry(begun, nonGst));
    }
    next();
  }
  /** "Done" also adds the item that is being typed, if it is complete. */
  function finish(): void {
    if (!entry || !isItemEntryComplete(entry)) return void leaveEntry(onClose);
    finishLine(lineFromItemEntry(entry, nonGst));
    onClose();
  }

  function pick(item: PurchasableItem): void {
    const start = (): void => setEntry(startItemEntry(item, replaced, nonGst));
    if (replaced) start();
    else void leaveEntry(start);
  }
  const chosen = entry && keyOf(entry.item);
  const draw = (item: PurchasableItem) => (
    <PickRow
      item={item}
      name={item.product.name}
      sub={`${item.grade.name} · Stock ${stockText(item)}`}
      amount={item.grade.avgCost > 0 ? rupees(item.grade.avgCost) : '—'}
      on={keyOf(item) === chosen}
      onPick={pick}
    />
  );

  const subtitle = replaced
    ? `Bill says: ${replaced.rawName || replaced.name}`
    : addedNames.length
      ? `${addedNames.length} added · last: ${addedNames[0]}`
      : 'Tap an item, type qty and rate';
  const items = products ? searchPurchasableItems(products, deferredSearch) : [];
  // A product of exactly this name would be the first item. Do not offer to add it again, because recipes would not
  // use the second one.
  const exists = isSameName(items[0]?.product.name ?? '', wanted);
  const newProduct = !!wanted && !exists && (
    <View style={styles.new}>
      <OptionRow
        icon="plus"
        label={`New product “${wanted}”`}
        on={false}
        onPress={() => onNewProduct(wanted)}
      />
    </View>
  );
  return (
    <PageSheet
      title={replaced ? 'Change Item' : 'Add Items'}
      subtitle={subtitle}
      onBack={() => void leaveEntry(onClose)}
      aside={!replaced && <SoftButton icon="check" text="Done" onPress={finish} />}
    >
      <SearchBand
        // After each added item a new search field is rendered, so that it takes the focus.
        key={addedNames.length}
        autoFocus={!replaced && !entry}
        value={search}
        onChange={(text) => {
          setSearch(text);
          // Keep an item for which something was typed, until it is added or left out.
          if (entry && !isItemEntryStarted(entry)) setEntry(null);
        }}
        placeholder="Search item, grade or HSN — spelling can be rough"
      />
      <LongList
        items={items}
        keyOf={keyOf}
        renderItem={draw}
        scrollToTopKey={`${deferredSearch} ${addedNames.length}`}
        empty={
          !products ? (
            <FailedState message="No products loaded yet." onRetry={onRetry} />
          ) : (
            <EmptyState
              icon="search"
              text={wanted ? `Nothing like "${wanted}" in the catalogue.` : 'No products loaded yet.'}
            />
          )
        }
      />
      {entry ? (
        <ItemEntryPanel
          // Another item gets new fields.
          key={chosen}
          entry={entry}
          onChange={(change) =>
            // Ignore a change for an item that is no longer open, such as a carton size that was saved late.
            setEntry((now) => (now?.initialFigures === entry.initialFigures ? change(now) : now))
          }
          onDone={finishLine}
          onCancel={() => setEntry(null)}
          {...bill}
        />
      ) : (
        products && newProduct
      )}
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  new: { paddingHorizontal: 8, paddingBottom: 4 },
});
