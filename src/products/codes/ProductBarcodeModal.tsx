import { useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import type { ToastType } from '../../foundation/alerts/alertStore';
import { BigButton } from '../../foundation/kit/BigButton';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import { OutdatedStrip } from '../../foundation/kit/OutdatedStrip';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { describeError } from '../../foundation/requests/failures';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { useCameraPermission } from '../../platform/Camera';
import { haptics } from '../../platform/haptics';
import { useScanBeep } from '../../scanner/useScanBeep';
import type { ProductCardRights } from '../productCardRights';
import type { BoundCode, ProductRecord } from '../productRecords';
import { fetchProductDetails } from '../productsClient';
import { updateProductBarcode } from '../productWrites';
import {
  type BarcodeTarget,
  gradeBarcode,
  packBarcode,
  packTitle,
  type ProductBarcodes,
  shownProductBarcode,
  withAssignedBarcode,
} from './boundCodes';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { CodeRow } from './CodeRow';
import { BarcodeTargetCamera } from './BarcodeTargetCamera';
import { BarcodeForm } from './BarcodeForm';

type Props = ProductCardRights & {
  product: ProductRecord;
  onClose: () => void;
  /** Called after each change with the product's current barcodes. */
  onSaved: (product: ProductRecord, codes: { barcode: string | null; batches: BoundCode[] }) => void;
  showToast: (type: ToastType, message: string) => void;
};

type Entry = { target: BarcodeTarget; by: 'camera' | 'keys' };

const readCodes = async ({ id }: ProductRecord): Promise<ProductBarcodes> => {
  const { product, ...codes } = await fetchProductDetails(id);
  return { ...codes, master: product.barcode ?? '' };
};

/**
 * Assigns barcodes to a product, its packs and its loose grades. Scanning such a barcode at the counter then adds
 * exactly the item that it belongs to.
 */
export function ProductBarcodeModal({ product, isOwner, seesCosts, onClose, onSaved, showToast }: Props) {
  const { name } = product;
  const [initialProduct] = useState(product);
  const { data, error, change, reload } = usePageData({
    active: true,
    params: initialProduct,
    read: readCodes,
    fallbackError: 'Could not refresh product barcode detail',
  });
  const [savedCodes, setSavedCodes] = useState<ProductBarcodes>({
    ...product,
    master: product.barcode ?? '',
  });
  const codes = data ?? savedCodes;
  const [entry, setEntry] = useState<Entry | null>(null);
  const { running: busy, start } = useNamedLock(`codes ${product.id}`);
  const camera = useCameraPermission();
  const beep = useScanBeep();
  const screen = useWindowDimensions();

  async function save(target: BarcodeTarget, code: string): Promise<void> {
    const reply = await updateProductBarcode(product.id, code, target.to);
    const now = withAssignedBarcode(codes, target, code, reply.batches);
    setSavedCodes(now);
    if (data) change(() => now);
    else void reload();
    beep.ok();
    showToast(
      'success',
      code ? `Barcode assigned to ${target.label}!` : `Barcode removed for ${target.label}.`,
    );
    setEntry(null);
    onSaved(product, { barcode: now.master || null, batches: now.batches });
  }

  const bind = (target: BarcodeTarget, code: string): Promise<void> =>
    start(async () => {
      haptics.medium();
      try {
        await save(target, code);
      } catch (problem) {
        beep.err();
        showToast('error', describeError(problem, 'Failed to update barcode.'));
      }
    });

  async function scan(target: BarcodeTarget): Promise<void> {
    if (!camera.granted && !(await camera.ask()))
      return showToast('error', 'Camera permission required to scan barcode.');
    haptics.light();
    setEntry({ target, by: 'camera' });
  }

  const actionsFor = (target: BarcodeTarget, short: string) =>
    isOwner
      ? {
          onScan: () => void scan(target),
          onType: () => {
            haptics.light();
            setEntry({ target, by: 'keys' });
          },
          onRemove: target.code ? () => void bind({ ...target, label: short }, '') : undefined,
        }
      : undefined;

  const costText = (cost: number, per = ''): string | undefined =>
    seesCosts && cost > 0 ? `Cost: ${rupees(cost)}${per}` : undefined;
  const master = shownProductBarcode(codes);
  return (
    <BottomSheet visible onClose={onClose} style={{ maxHeight: screen.height * 0.92 }}>
      <SheetHeader
        title={name}
        subtitle={`ID #${product.id} · ${product.category_name || 'Item'} · Barcode Center`}
        onClose={onClose}
      >
        {!data && !error && <ActivityIndicator color={colors.primary} />}
      </SheetHeader>
      {!data && !!error && <OutdatedStrip error={error} onRetry={() => void reload()} />}
      {entry?.by === 'camera' && (
        <BarcodeTargetCamera
          target={entry.target}
          busy={busy}
          onCode={(code) => void bind(entry.target, code)}
          onCancel={() => setEntry(null)}
        />
      )}
      {entry?.by === 'keys' && (
        <BarcodeForm
          // Use the id of a pack if there is one, because packs of two grades may have the same label.
          key={entry.target.to?.variation_id ?? entry.target.label}
          target={entry.target}
          busy={busy}
          onSave={(code) => void bind(entry.target, code)}
          onCamera={() => void scan(entry.target)}
          onCancel={() => setEntry(null)}
        />
      )}
      <ScrollView
        style={styles.scroll}
        contentContainerStyle={styles.content}
        keyboardShouldPersistTaps="handled"
        nestedScrollEnabled
      >
        <Text style={styles.notice}>
          Assign individual barcodes to each pack size (e.g. 250g, 500g, 1kg) or loose rate. When scanned at
          POS billing, the exact pack and charges-included price are added instantly.
        </Text>
        {codes.variations.length > 0 && (
          <Heading text="PACK SIZES & VARIATIONS" count={`${codes.variations.length} packs`} />
        )}
        {codes.variations.map((pack) => {
          const { id, quality_id, pack_id, price, cost_price } = pack;
          const title = packTitle(pack);
          const code = packBarcode(pack, codes);
          const grade = codes.qualities.length > 1 && codes.qualities.find((one) => one.id === quality_id);
          const target: BarcodeTarget = {
            label: `${name} - ${title}`,
            note: `${rupees(price)} · Pack ID #${pack_id || id}`,
            code,
            to: { variation_id: id, quality_id, pack_id: pack_id || undefined },
          };
          return (
            <CodeRow
              key={id}
              title={title}
              note={joinWithDots(rupees(price), grade && grade.quality_name)}
              cost={costText(cost_price)}
              code={code}
              actions={actionsFor(target, title)}
              disabled={busy}
            />
          );
        })}
        {codes.qualities.length > 0 && (
          <Heading text="LOOSE / BASE GRADES" count={`${codes.qualities.length} grades`} />
        )}
        {codes.qualities.map((grade) => {
          const { id, quality_name, price_per_kg, avg_cost } = grade;
          const per = `/${product.unit}`;
          const code = gradeBarcode(grade, codes);
          const target: BarcodeTarget = {
            label: `${name} - ${quality_name} (Loose)`,
            note: rupees(price_per_kg) + per,
            code,
            to: { quality_id: id },
          };
          return (
            <CodeRow
              key={id}
              title={quality_name}
              note={rupees(price_per_kg) + per}
              cost={costText(avg_cost, per)}
              code={code}
              actions={actionsFor(target, quality_name)}
              disabled={busy}
            />
          );
        })}
        <Heading text="PRODUCT MASTER BARCODE" />
        <CodeRow
          title="Manufacturer / Default EAN"
          code={master}
          none="Not Assigned"
          actions={actionsFor({ label: `${name} (Master Code)`, code: codes.master }, 'Master Code')}
          disabled={busy}
        />
        {!isOwner && (
          <Text style={styles.notice}>Read-only mode. Only the store owner can edit barcodes.</Text>
        )}
      </ScrollView>
      <View style={styles.foot}>
        <BigButton text="Done" onPress={onClose} />
      </View>
    </BottomSheet>
  );
}

const Heading = ({ text, count }: { text: string; count?: string }) => (
  <View style={styles.heading}>
    <Text accessibilityRole="header" style={styles.headingText}>
      {text}
    </Text>
    {!!count && <Text style={styles.count}>{count}</Text>}
  </View>
);

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { paddingHorizontal: SCREEN_X, paddingVertical: 12 },
  notice: {
    padding: 10,
    borderRadius: radius.field,
    overflow: 'hidden',
    ...type.label,
    color: colors.primaryStrong,
    backgroundColor: colors.primarySoft,
  },
  heading: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', marginTop: 16 },
  headingText: { ...type.tag, letterSpacing: 0.6, textTransform: 'uppercase', color: colors.textSecondary },
  count: { ...type.label, color: colors.textMuted },
  foot: { paddingHorizontal: SCREEN_X, paddingTop: 10 },
});
