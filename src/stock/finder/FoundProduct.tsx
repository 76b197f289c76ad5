import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { centeredColumn } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { Hint } from '../../foundation/kit/Hint';
import { Icon } from '../../foundation/kit/Icon';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { Panel } from '../../foundation/kit/Panel';
import { Pill } from '../../foundation/kit/Pill';
import { SideBySide } from '../../foundation/kit/SideBySide';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { gramsLabel, rupees, unitSuffix } from '../../foundation/texts/amounts';
import type { CatalogGrade, CatalogPack } from '../../foundation/records/catalogRecords';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { haptics } from '../../platform/haptics';
import { packPrice, type ProductChoice } from '../../catalogue/pricing';
import { plainQty } from '../godownRows';
import { FoundFigures } from './FoundFigures';
import { FoundPicture } from './FoundPicture';
import { receivedText, shortDay } from './lotFacts';
import { fetchLotsOfGrade, type Lot } from './lots';

type Props = {
  choice: ProductChoice;
  /** The pack that was scanned or chosen. Null if there was none: then `choice` has the default pack. */
  pack: CatalogPack | null | undefined;
  categories: string | undefined;
  /** How many items were added to the bill since the page was opened. */
  added: number;
  canCount: boolean;
  onGrade: (grade: CatalogGrade) => void;
  onPack: (pack: CatalogPack) => void;
  onLot: (lot: Lot) => void;
  onCount: () => void;
  /** Undefined if the user has no access to the counter, where the sale would be completed. */
  onAdd: (() => void) | undefined;
  onNext: () => void;
};

const packName = ({ label, weight_grams }: CatalogPack): string => label || gramsLabel(weight_grams);

const stockText = ({ stock = 0 }: CatalogGrade, unit: string): string =>
  stock > 0 ? `${plainQty(stock)} ${unit}` : 'Out of stock';

const stockColor = ({ stock = 0 }: CatalogGrade): string =>
  stock <= 0 ? colors.danger : stock < 2 ? colors.warning : colors.successStrong;

/** Details of a product that was looked up: its rates, packs, stock and purchase batches. */
export function FoundProduct({
  choice,
  pack,
  categories,
  added,
  canCount,
  onGrade,
  onPack,
  onLot,
  onCount,
  onAdd,
  onNext,
}: Props) {
  const { product, grade } = choice;
  const unit = unitSuffix(product.unit, product.is_weight);
  const lots = usePageData({
    active: true,
    params: Number(grade.id),
    read: fetchLotsOfGrade,
    fallbackError: '',
  });
  const batches = lots.isPreviousData ? [] : (lots.data ?? []);
  const inStock = stockText(grade, unit) + ((grade.stock ?? 0) > 0 ? ' in stock' : '');
  return (
    <PageSheet
      title={product.name}
      subtitle={categories}
      onBack={onNext}
      aside={added > 0 && <Text style={styles.added}>{added} in sale</Text>}
      foot={
        <SideBySide>
          {onAdd && (
            <BigButton icon="shopping-cart" text="Add to Sale" color={colors.success} onPress={onAdd} />
          )}
          <BigButton icon="maximize" text="Scan Next" onPress={onNext} />
        </SideBySide>
      }
    >
      <ScrollView contentContainerStyle={styles.content}>
        <FoundPicture url={product.image_url} name={product.name} />
        <FoundFigures
          left={{ title: 'Grade', text: grade.quality_name, hint: inStock, color: stockColor(grade) }}
          right={{ title: 'Rate', text: rupees(grade.price_per_kg), hint: `per ${unit}` }}
        >
          {canCount && (
            <SoftButton icon="edit-3" text="Adjust Stock" style={styles.count} onPress={onCount} />
          )}
        </FoundFigures>
        {pack && (
          <View style={styles.pack}>
            <Icon name="package" size={18} color={colors.primary} />
            <Text style={styles.packText}>
              {packName(pack)} pack · {rupees(packPrice(product, grade, pack))}
            </Text>
          </View>
        )}
        {product.qualities.length > 1 && (
          <Panel title="All Grades">
            {product.qualities.map((one) => (
              <Pressable
                key={one.id}
                accessibilityRole="radio"
                aria-checked={one === grade}
                onPress={() => {
                  haptics.selection();
                  onGrade(one);
                }}
                style={[styles.grade, one === grade && styles.gradeOn]}
              >
                <View style={styles.words}>
                  <Text numberOfLines={1} style={styles.name}>
                    {one.quality_name}
                  </Text>
                  <Text style={[styles.detail, { color: stockColor(one) }]}>{stockText(one, unit)}</Text>
                </View>
                <Text style={styles.rate}>
                  {rupees(one.price_per_kg)}/{unit}
                </Text>
              </Pressable>
            ))}
          </Panel>
        )}
        {batches.length > 0 && (
          <Panel title={`Purchase Batches · ${grade.quality_name}`}>
            {batches.map((lot) => (
              <Pressable
                key={lot.code}
                accessibilityRole="button"
                accessibilityLabel={`Batch ${lot.code}`}
                onPress={() => onLot(lot)}
                style={({ pressed }) => [styles.lot, pressed && styles.pressed]}
              >
                <Text numberOfLines={2} style={styles.name}>
                  {joinWithDots(lot.supplier || 'Supplier', shortDay(lot.boughtOn))}
                </Text>
                <Hint
                  text={`${lot.code} · ${receivedText(lot)} · ${lot.left > 0 ? `${plainQty(lot.left)} left` : 'finished'}`}
                />
              </Pressable>
            ))}
          </Panel>
        )}
        {product.packs.length > 0 && (
          <Panel title={`Packs · ${grade.quality_name}`}>
            <View style={styles.packs}>
              {[...product.packs]
                .sort((one, other) => one.weight_grams - other.weight_grams)
                .map((one) => (
                  <Pill
                    key={one.pack_id}
                    big
                    text={`${packName(one)}  ${rupees(packPrice(product, grade, one))}`}
                    on={one === pack}
                    onPress={() => onPack(one)}
                  />
                ))}
            </View>
          </Panel>
        )}
      </ScrollView>
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  content: { ...centeredColumn(640), gap: 12, padding: SCREEN_X },
  added: {
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: radius.lg,
    overflow: 'hidden',
    backgroundColor: colors.successSoft,
    ...type.button,
    color: colors.successStrong,
  },
  count: { height: 46 },
  pack: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderRadius: radius.sm,
    backgroundColor: colors.primarySoft,
  },
  packText: { flex: 1, ...type.heading, color: colors.primaryStrong },
  packs: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  grade: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 56,
    marginHorizontal: -8,
    paddingHorizontal: 8,
    paddingVertical: 8,
    borderRadius: radius.sm,
  },
  gradeOn: { backgroundColor: colors.primarySoft },
  words: { flex: 1 },
  rate: { ...type.price, color: colors.text },
  lot: { minHeight: 56, justifyContent: 'center', paddingVertical: 8 },
  pressed: { opacity: 0.6 },
  name: { ...type.name, color: colors.text },
  detail: { ...type.label, color: colors.textMuted },
});
