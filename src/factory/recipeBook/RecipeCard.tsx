import { Pressable, StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { panel } from '../../foundation/look/formStyles';
import { Icon } from '../../foundation/kit/Icon';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { formulaQty } from './formulaQty';
import type { MakeRecipe } from './makeCatalog';

type Props = {
  recipe: MakeRecipe;
  onOpen: () => void;
  onMake: () => void;
  /** Whether the user may make batches. If not, the button only calculates quantities. */
  canMake: boolean;
};

export function RecipeCard({ recipe, onOpen, onMake, canMake }: Props) {
  const { name, quality_name, notes, image, lines, yield_qty, unit } = recipe;
  const badges = [`Std: ${formulaQty(yield_qty, unit)}`, quality_name, `${lines.length} items`];
  return (
    <View style={[panel, styles.card]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={name}
        onPress={onOpen}
        style={({ pressed }) => [styles.open, pressed && styles.pressed]}
      >
        <ProductPicture of={{ image_url: image, emoji: name[0] ?? 'M' }} size={54} />
        <View style={styles.words}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <View style={styles.badges}>
            {badges.filter(Boolean).map((badge) => (
              <Text key={badge} style={styles.badge}>
                {badge}
              </Text>
            ))}
          </View>
          {!!notes && (
            <Text numberOfLines={2} style={styles.notes}>
              {notes}
            </Text>
          )}
        </View>
        <Icon name="chevron-right" size={18} color={colors.textFaint} />
      </Pressable>
      <View style={styles.foot}>
        <SoftButton
          icon="book-open"
          text="View Formula"
          label={`View Formula: ${name}`}
          style={styles.button}
          onPress={onOpen}
        />
        <SoftButton
          icon={canMake ? 'plus-circle' : 'percent'}
          text={canMake ? 'Batch Banao' : 'Kitna Lagega'}
          label={`${canMake ? 'Batch Banao' : 'Kitna Lagega'}: ${name}`}
          color={colors.white}
          background={colors.success}
          style={styles.button}
          onPress={onMake}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { marginBottom: 12, overflow: 'hidden' },
  open: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 12 },
  pressed: { backgroundColor: colors.surfaceSoft },
  words: { flex: 1, gap: 4 },
  name: { ...type.heading, color: colors.text },
  badges: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  badge: {
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: radius.field,
    ...type.tag,
    color: colors.textSecondary,
    backgroundColor: colors.surfaceMuted,
    overflow: 'hidden',
  },
  notes: { ...type.label, color: colors.textMuted },
  foot: { flexDirection: 'row', gap: 10, paddingHorizontal: 12, paddingBottom: 12 },
  button: { flex: 1 },
});
