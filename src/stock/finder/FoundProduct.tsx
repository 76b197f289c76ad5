import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { column } from '../../foundation/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { AMBER } from '../../foundation/kit/kitColors';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { Panel } from '../../foundation/kit/Panel';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { cartWeightLabel, rupees, unitSuffix } from '../../foundation/labels';
import type { CatalogGrade, CatalogPack } from '../../foundation/saleRecords';
import { colors, fonts, SCREEN_X } from '../../foundation/tokens';
import { usePageData } from '../../foundation/usePageData';
import { GradeList } from '../../pos/optionSheet/GradeList';
import { PackGrid } from '../../pos/optionSheet/PackGrid';
import { type Choice, choiceAmount } from '../../pos/pricing';
import { plainQty } from '../godownRows';
import { FoundFigures } from './FoundFigures';
import { FoundPicture } from './FoundPicture';
import { receivedText, shortDay } from './lotFacts';
import { fetchLotsOf, type Lot } from './lots';

type Props = {
  choice: Choice;
  categories: string;
  /** Packs and portions that were put into the bill since the page was opened. */
  added: number;
  canCount: boolean;
  onGrade: (grade: CatalogGrade) => void;
  onPack: (pack: CatalogPack) => void;
  onLot: (lot: Lot) => void;
  onCount: () => void;
  onAdd: () => void;
  onNext: () => void;
};

const stockHint = (stock: number, unit: string) => ({
  hint: stock > 0 ? `${plainQty(stock)} ${unit} in stock` : 'Out of stock',
  color: stock <= 0 ? colors.danger : stock < 2 ? AMBER : colors.successStrong,
});

/** A product that was looked up: what it costs, what is left of it, and from which batches. */
export function FoundProduct({
  choice,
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
  const { product, grade, pack, grams } = choice;
  const unit = unitSuffix(product.unit, product.is_weight);
  const lots = usePageData({ active: true, what: Number(grade.id), read: fetchLotsOf, otherwise: '' });
  const batches = lots.isFormer ? [] : (lots.data ?? []);
  const portion = pack?.label ?? (product.is_weight ? cartWeightLabel(grams) : `1 ${unit}`);
  return (
    <PageSheet
      title={product.name}
      subtitle={categories}
      onBack={onNext}
      aside={added > 0 && <Text style={styles.added}>{added} in sale</Text>}
      foot={
        <View style={styles.buttons}>
          <BigButton
            icon="shopping-cart"
            text={`Add to Sale\n${portion} · ${rupees(choiceAmount(choice))}`}
            label="Add to Sale"
            color={colors.success}
            style={styles.button}
            onPress={onAdd}
          />
          <BigButton icon="maximize" text="Scan Next" style={styles.button} onPress={onNext} />
        </View>
      }
    >
      <ScrollView contentContainerStyle={styles.content}>
        <FoundPicture url={product.image_url} />
        <FoundFigures
          left={{ title: 'Grade', text: grade.quality_name, ...stockHint(grade.stock ?? 0, unit) }}
          right={{ title: 'Rate', text: rupees(grade.price_per_kg), hint: `per ${unit}` }}
        >
          {canCount && (
            <SoftButton icon="edit-3" text="Adjust Stock" style={styles.count} onPress={onCount} />
          )}
        </FoundFigures>
        {product.packs.length > 0 && (
          <Panel>
            <PackGrid choice={choice} title={`Packs · ${grade.quality_name}`} onChoose={onPack} />
          </Panel>
        )}
        {product.qualities.length > 1 && (
          <Panel>
            <GradeList
              product={product}
              chosen={grade}
              title="All Grades"
              soldOut="Out of stock"
              onChoose={onGrade}
            />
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
                <Text numberOfLines={2} style={styles.supplier}>
                  {[lot.supplier || 'Supplier', shortDay(lot.boughtOn)].filter(Boolean).join(' · ')}
                </Text>
                <Text style={styles.detail}>
                  {lot.code} · {receivedText(lot)} ·{' '}
                  {lot.left > 0 ? `${plainQty(lot.left)} left` : 'finished'}
                </Text>
              </Pressable>
            ))}
          </Panel>
        )}
      </ScrollView>
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  content: { ...column(640), gap: 12, padding: SCREEN_X },
  added: {
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 14,
    overflow: 'hidden',
    backgroundColor: colors.successSoft,
    fontFamily: fonts.bodyBold,
    fontSize: 13.5,
    color: colors.successStrong,
  },
  buttons: { flexDirection: 'row', gap: 10 },
  button: { flex: 1 },
  count: { height: 46 },
  lot: { minHeight: 56, justifyContent: 'center', paddingVertical: 8 },
  pressed: { opacity: 0.6 },
  supplier: { fontFamily: fonts.bodySemi, fontSize: 14.5, lineHeight: 20, color: colors.text },
  detail: { fontFamily: fonts.bodyMedium, fontSize: 12.5, lineHeight: 18, color: colors.textMuted },
});
