import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, type TextInputInstance, View } from 'react-native';
import { label } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { Field } from '../../foundation/kit/Field';
import { IconButton } from '../../foundation/kit/IconButton';
import { Pill } from '../../foundation/kit/Pill';
import { quantityReader } from '../../foundation/kit/QuantityBox';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SideBySide } from '../../foundation/kit/SideBySide';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { rupees } from '../../foundation/texts/amounts';
import { colors, SCREEN_X, tabularDigits, type } from '../../foundation/look/tokens';
import { readRate } from '../../foundation/texts/typedInput';
import { haptics } from '../../platform/haptics';
import { focusWithKeyboard } from '../../platform/keyboard';
import {
  baseOf,
  numText,
  type PurchaseLine,
  qtyUnit,
  rateLabelUnit,
  rateUnit,
  typedBillAmount,
  typedLineFigures,
} from '../billEditor/purchaseLine';
import { calcPurchaseTotals } from '../billEditor/purchaseTotals';
import type { PackUnit, TaxMode } from '../purchaseRecords';
import { stockText } from '../search/itemSearch';
import { GST_CHOICES } from './gstChoices';
import {
  isPackChosen,
  type ItemEntry,
  itemEntryFigures,
  itemEntryInPack,
  lineFromItemEntry,
  type PackOffer,
  packOffersFor,
  switchRateUnit,
} from './itemEntry';
import { NewPackForm } from './NewPackForm';

type Props = {
  entry: ItemEntry;
  onChange: (change: (now: ItemEntry) => ItemEntry) => void;
  nonGst: boolean;
  taxMode: TaxMode;
  packUnits: readonly PackUnit[];
  /** Called with all pack units of the product after one was added. */
  onPackUnits: (productId: number, units: PackUnit[]) => void;
  onDone: (line: PurchaseLine) => void;
  onCancel: () => void;
};

/** Panel to enter the quantity, pack and rate of a chosen item. */
export function ItemEntryPanel({
  entry,
  onChange,
  nonGst,
  taxMode,
  packUnits,
  onPackUnits,
  onDone,
  onCancel,
}: Props) {
  const { item, pack, gst } = entry;
  const { product, grade } = item;
  const [addingPack, setAddingPack] = useState(false);
  const qtyField = useRef<TextInputInstance>(null);
  const rateField = useRef<TextInputInstance>(null);
  const update = (part: Partial<ItemEntry>): void => onChange((now) => ({ ...now, ...part }));
  const buyIn = (offer: PackOffer | null): void => onChange((now) => itemEntryInPack(now, offer));

  const figures = itemEntryFigures(entry);
  const base = baseOf(figures);
  const [amount] = calcPurchaseTotals(
    [{ ...base, unit: product.unit, gst: nonGst ? 0 : typedBillAmount(gst), discountAmount: 0 }],
    { taxMode },
  ).lines;
  const typed = typedLineFigures(figures);
  const hasQty = typed.qty > 0;
  const hasRate = typed.price > 0;

  function commit(): void {
    if (!hasQty || !hasRate) {
      focusWithKeyboard(hasQty ? rateField.current : qtyField.current);
      return;
    }
    haptics.success();
    onDone(lineFromItemEntry(entry, nonGst));
  }

  const lastCost =
    grade.avgCost > 0 ? `Last cost ${rupees(grade.avgCost)}/${rateUnit(product.unit)}` : 'No cost yet';
  return (
    <View style={styles.panel}>
      {/* Small phones have no room for all of it while the keyboard is open. */}
      <ScrollView
        style={styles.scroll}
        contentContainerStyle={styles.content}
        keyboardShouldPersistTaps="handled"
      >
        <View style={styles.head}>
          <TitleAndSubtitle
            title={`${product.name} · ${grade.name}`}
            sub={`${lastCost} · Sells ${rupees(grade.price)} · Stock ${stockText(item)}`}
            strong
          />
          <IconButton icon="x" label="Choose something else" onPress={onCancel} />
        </View>
        <Text style={label}>Bought In</Text>
        <ScrollRow contentContainerStyle={styles.pills}>
          <Pill text={product.unit} on={!pack} onPress={() => buyIn(null)} />
          {packOffersFor(entry, packUnits).map((offer) => (
            <Pill
              key={`${offer.unit} ${offer.factor}`}
              text={`${offer.unit} (${numText(offer.factor)})`}
              on={isPackChosen(entry, offer)}
              onPress={() => buyIn(offer)}
            />
          ))}
          <Pill
            text="+ Carton Size"
            on={false}
            color={colors.primary}
            onPress={() => setAddingPack(!addingPack)}
          />
        </ScrollRow>
        {addingPack && (
          <NewPackForm
            product={product}
            onSaved={(units, offer) => {
              onPackUnits(product.id, units);
              buyIn(offer);
              setAddingPack(false);
            }}
          />
        )}
        <SideBySide>
          <Field
            ref={qtyField}
            autoFocus
            label={`Qty (${qtyUnit(figures)})`}
            value={figures.qty}
            onChange={(qty) => update({ qty })}
            reads={quantityReader(qtyUnit(figures))}
            placeholder="0"
            keyboardType="decimal-pad"
          />
          <Field
            ref={rateField}
            label={`Rate (₹/${rateLabelUnit(figures)})`}
            value={figures.rate}
            onChange={(rate) => update({ rate })}
            reads={readRate}
            placeholder="0"
            returnKeyType="done"
            onSubmitEditing={commit}
          />
        </SideBySide>
        {pack && (
          <View style={[styles.line, styles.wrap]}>
            <Text style={styles.intoStock}>
              {`${numText(typed.qty) || 0} ${pack.unit} = ${base.qty} ${product.unit} into stock`}
            </Text>
            <SoftButton
              icon="repeat"
              text={`Rate per ${pack.ratePer === 'pack' ? rateUnit(product.unit) : pack.unit}?`}
              onPress={() => onChange(switchRateUnit)}
            />
          </View>
        )}
        {!nonGst && (
          <View style={[styles.line, styles.wrap]}>
            <Text style={label}>GST</Text>
            {GST_CHOICES.map(({ key, text }) => (
              <Pill
                key={key}
                text={text}
                on={typedBillAmount(gst) === key}
                onPress={() => update({ gst: String(key) })}
              />
            ))}
          </View>
        )}
      </ScrollView>
      <BigButton
        submits
        icon={entry.replaced ? 'check' : 'plus'}
        text={`${entry.replaced ? 'Use This Item' : 'Add'} · ${rupees(amount!.total)}`}
        style={!(hasQty && hasRate) && styles.dim}
        onPress={commit}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: {
    flexShrink: 1,
    gap: 10,
    paddingBottom: 12,
    paddingHorizontal: SCREEN_X,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 10, paddingTop: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  pills: { gap: 8 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  wrap: { flexWrap: 'wrap' },
  intoStock: { ...tabularDigits, flexGrow: 1, ...type.tag, color: colors.successStrong },
  dim: { opacity: 0.55 },
});
