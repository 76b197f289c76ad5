import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { rupees, unitSuffix } from '../../foundation/texts/amounts';
import type { CatalogGrade, CatalogProduct } from '../../foundation/records/catalogRecords';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { SectionTitle } from './SectionTitle';

type Props = { product: CatalogProduct; chosen: CatalogGrade; onChoose: (grade: CatalogGrade) => void };

export function GradeList({ product, chosen, onChoose }: Props) {
  const unit = unitSuffix(product.unit, product.is_weight);
  return (
    <View style={styles.list} accessibilityRole="radiogroup">
      <SectionTitle title="Select Quality Grade" subtitle={`${product.qualities.length} grades available`} />
      {product.qualities.map((grade) => {
        const isOn = grade === chosen;
        const stock = grade.stock ?? 0;
        return (
          <Pressable
            key={grade.id}
            accessibilityRole="radio"
            aria-checked={isOn}
            style={[styles.row, isOn && styles.rowOn]}
            onPress={() => {
              haptics.light();
              onChoose(grade);
            }}
          >
            <View style={[styles.mark, isOn && styles.markOn]}>{isOn && <View style={styles.dot} />}</View>
            <View style={styles.middle}>
              <View style={styles.nameRow}>
                <Text style={styles.name} numberOfLines={2}>
                  {grade.quality_name}
                </Text>
                {grade.is_default && <Text style={styles.tag}>Preferred</Text>}
              </View>
              {stock > 0 ? (
                <Text style={styles.stock}>{`📦 ${stock} ${unit} available`}</Text>
              ) : (
                <View style={styles.nameRow}>
                  <Icon name="alert-triangle" size={12} color={colors.warning} />
                  <Text style={[styles.stock, { color: colors.warning }]}>No stock on shelf</Text>
                </View>
              )}
            </View>
            <View style={styles.right}>
              <Text style={styles.rate}>{rupees(grade.price_per_kg)}</Text>
              <Text style={styles.stock}>per {unit}</Text>
            </View>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: 8 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 56,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: radius.sm,
    borderWidth: 1.5,
    borderColor: colors.border,
  },
  rowOn: { borderColor: colors.primary, backgroundColor: colors.primarySoft },
  mark: {
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 2,
    borderColor: colors.borderField,
    alignItems: 'center',
    justifyContent: 'center',
  },
  markOn: { borderColor: colors.primary },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: colors.primary },
  middle: { flex: 1, gap: 1 },
  nameRow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, ...type.name, color: colors.text },
  tag: {
    flexShrink: 0,
    ...type.mark,
    color: colors.successStrong,
    backgroundColor: colors.successSoft,
    borderRadius: radius.xs,
    overflow: 'hidden',
    paddingHorizontal: 6,
    paddingVertical: 2,
  },
  stock: { ...type.label, color: colors.textMuted },
  right: { alignItems: 'flex-end' },
  rate: { ...type.price, color: colors.text },
});
