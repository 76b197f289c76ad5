import { Pressable, StyleSheet } from 'react-native';
import { productInitials } from '../../catalogue/itemLabel';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { Text } from '../../foundation/kit/Text';
import { responsiveImageSize } from '../../foundation/look/tablet';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import type { LookedUpProduct } from './lookedUpProduct';

type Props = { finds: readonly LookedUpProduct[]; onPick: (find: LookedUpProduct) => void };

/** The products that were looked up last, placed within reach of the thumb. */
export const RecentFinds = ({ finds, onPick }: Props) => (
  <ScrollRow contentContainerStyle={styles.row}>
    {finds.map((find) => (
      <Pressable
        key={`${find.product.id} ${find.gradeId}`}
        accessibilityRole="button"
        accessibilityLabel={`${find.product.name}, looked up before`}
        onPress={() => {
          haptics.selection();
          onPick(find);
        }}
        style={({ pressed }) => [styles.chip, pressed && styles.pressed]}
      >
        <ProductPicture
          of={{ image_url: find.product.image_url }}
          fallback={productInitials(find.product.name)}
          size={32}
        />
        <Text numberOfLines={1} style={styles.name}>
          {find.product.name}
        </Text>
      </Pressable>
    ))}
  </ScrollRow>
);

const styles = StyleSheet.create({
  row: { gap: 8, paddingHorizontal: SCREEN_X },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    maxWidth: responsiveImageSize(190),
    minHeight: 48,
    paddingLeft: 8,
    paddingRight: 14,
    borderRadius: radius.sm,
    backgroundColor: colors.glass,
  },
  pressed: { opacity: 0.7 },
  name: { flexShrink: 1, ...type.labelStrong, color: colors.white },
});
