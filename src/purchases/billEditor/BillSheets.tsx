import { useState } from 'react';
import { usePageData } from '../../foundation/data/usePageData';
import { ItemPickerSheet } from '../items/ItemPickerSheet';
import { QuickProductSheet, type WantedProduct } from '../items/QuickProductSheet';
import type { PackUnit, PurchaseParty, PurchaseProduct } from '../purchaseRecords';
import { fetchPackUnits } from '../purchasesClient';
import type { PurchasableItem } from '../search/itemSearch';
import { SupplierPickerSheet } from '../suppliers/SupplierPickerSheet';
import type { PurchaseEditorProps } from './PurchaseEditor';
import type { EnteredBill, PurchaseBillEntries } from './enteredBill';
import { baseOf, numText, type PurchaseLine, relinkLine, typedBillAmount } from './purchaseLine';

/** The sheet that is open over the bill's form. */
export type OpenSheet =
  | { kind: 'supplier' }
  /** Changes the item of `replaced`, or adds lines when it is null. */
  | { kind: 'items'; replaced: PurchaseLine | null; search: string; item?: PurchasableItem }
  | { kind: 'product'; forLine: PurchaseLine | null; wanted: WantedProduct };

/** The sheet to add a missing product, filled in from the line that needs it. */
export const newProductSheetFor = (forLine: PurchaseLine | null, name: string, gst: number): OpenSheet => ({
  kind: 'product',
  forLine,
  wanted: {
    name,
    rate: forLine ? numText(baseOf(forLine).price) : '',
    unit: forLine?.unit ?? 'Kg',
    gst,
  },
});

type Props = Pick<PurchaseEditorProps, 'init' | 'onInitChange' | 'onInitWanted'> & {
  sheet: OpenSheet | null;
  onSheet: (sheet: OpenSheet | null) => void;
  bill: EnteredBill;
  onEnter: (entries: PurchaseBillEntries) => void;
  onLines: (change: (lines: PurchaseLine[]) => PurchaseLine[]) => void;
};

const USUAL_GST = 5;

/** The sheets in which a bill's supplier and products are chosen or added. */
export function BillSheets({
  sheet,
  onSheet,
  bill,
  onEnter,
  onLines,
  init,
  onInitChange,
  onInitWanted,
}: Props) {
  const { nonGst, taxMode, supplierId, scanSupplier } = bill;
  const packs = usePageData({ active: true, read: fetchPackUnits, fallbackError: '' }).data ?? [];
  /** Pack units that were added since the list was loaded, by product id. */
  const [newPacks, setNewPacks] = useState<Record<number, PackUnit[]>>({});
  const [categoryId, setCategoryId] = useState(0);
  const close = (): void => onSheet(null);
  const replaceLine = (line: PurchaseLine): void =>
    onLines((lines) => lines.map((one) => (one.key === line.key ? line : one)));

  const chooseSupplier = (party: PurchaseParty): void => {
    onEnter({ supplierId: party.id, party });
    close();
  };

  function takeProduct(product: PurchaseProduct): void {
    if (sheet?.kind !== 'product') return;
    const [grade] = product.grades;
    if (!sheet.forLine)
      return onSheet({
        kind: 'items',
        replaced: null,
        search: product.name,
        item: grade && { product, grade },
      });
    if (grade) replaceLine(relinkLine(sheet.forLine, product, grade, nonGst));
    close();
  }

  switch (sheet?.kind) {
    case 'supplier':
      return (
        <SupplierPickerSheet
          parties={init?.parties}
          onRetry={onInitWanted}
          selectedId={supplierId}
          scanned={supplierId ? null : scanSupplier}
          onPick={chooseSupplier}
          onCreated={(party, isStillWanted) => {
            onInitChange((now) => now && { ...now, parties: [party, ...now.parties] });
            if (isStillWanted) chooseSupplier(party);
          }}
          onClose={close}
        />
      );
    case 'items': {
      const { replaced, search, item = null } = sheet;
      return (
        <ItemPickerSheet
          key={search}
          products={init?.products}
          onRetry={onInitWanted}
          nonGst={nonGst}
          taxMode={taxMode}
          replaced={replaced}
          firstSearch={search}
          firstItem={item}
          packUnits={[
            ...packs.filter(({ productId }) => !newPacks[productId]),
            ...Object.values(newPacks).flat(),
          ]}
          onPackUnits={(productId, units) => setNewPacks((now) => ({ ...now, [productId]: units }))}
          onAdd={(line) => onLines((lines) => [...lines, line])}
          onReplace={(line) => {
            replaceLine(line);
            close();
          }}
          onNewProduct={(name) => {
            const gst = nonGst ? 0 : typedBillAmount(replaced?.gst ?? '') || USUAL_GST;
            onSheet(newProductSheetFor(replaced, name, gst));
          }}
          onClose={close}
        />
      );
    }
    case 'product':
      return (
        <QuickProductSheet
          wanted={sheet.wanted}
          categoryId={categoryId}
          onCategory={setCategoryId}
          onCreated={(product, isStillWanted) => {
            onInitChange((now) => now && { ...now, products: [product, ...now.products] });
            if (isStillWanted) takeProduct(product);
          }}
          onClose={close}
        />
      );
    default:
      return null;
  }
}
