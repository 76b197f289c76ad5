import { StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { formatIndianNumber } from '../../foundation/texts/numbers';
import { isWeightUnit, stockUnit } from '../../foundation/texts/quantity';
import { colors, radius, type } from '../../foundation/look/tokens';
import { useWordRoom } from '../../foundation/look/useWordRoom';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { countWithNoun } from '../reports/countWithNoun';
import type { BoostProduct } from './boostsClient';

type Props = {
  product: BoostProduct;
  /** The unit of its stock; undefined if the phone's catalogue does not have the product. */
  unit?: string;
  onToggle: (product: BoostProduct) => Promise<void>;
  onCustomise: (product: BoostProduct) => void;
  onShare: (product: BoostProduct) => void;
};

const PHOTO = 56;

/** Lock name: changes to one product's boost run one at a time. */
export const boostLockName = ({ id }: Pick<BoostProduct, 'id'>): string => `boost of product ${id}`;

/**
 * A product with its views and orders on the web store, and buttons to boost it: the web store recommends
 * boosted products.
 */
export function BoostCard({ product, unit = 'kg', onToggle, onCustomise, onShare }: Props) {
  const { name, image, category, stock, price, views, clicks, carts, orders, isBoosted, boost } = product;
  const { running, start } = useNamedLock(`website: ${boostLockName(product)}`);
  const room = useWordRoom();
  return (
    <View style={[styles.card, isBoosted && styles.boosted]}>
      <View style={styles.top}>
        <ProductPicture of={{ image_url: image }} fallback="📦" size={PHOTO} />
        <View style={styles.words}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <Text numberOfLines={1} style={styles.line}>
            {price > 0 ? rupees(price) : '₹—'} · {category || 'General'} ·{' '}
            {stock > 0 ? (
              `Stock: ${formatIndianNumber(stock)} ${isWeightUnit(unit) ? 'kg' : stockUnit(unit)}`
            ) : (
              <Text style={{ color: colors.danger }}>Out of stock</Text>
            )}
          </Text>
          <Text numberOfLines={1} style={[styles.line, isBoosted && styles.badge]}>
            {isBoosted ? `★ ${boost.badge}` : 'Not boosted on storefront'}
          </Text>
        </View>
      </View>
      <Text numberOfLines={1} style={styles.results}>
        {[countWithNoun(views, 'View'), countWithNoun(clicks, 'Click'), countWithNoun(carts, 'Add')].join(
          ' · ',
        )}
        {orders > 0 && <Text style={styles.sold}> · {countWithNoun(orders, 'Order')}</Text>}
      </Text>
      <View style={styles.buttons}>
        <SoftButton
          set="mci"
          icon="whatsapp"
          text="Share"
          label={`Share ${name} on WhatsApp`}
          color={colors.successStrong}
          background={colors.successSoft}
          style={[styles.button, room]}
          onPress={() => onShare(product)}
        />
        <SoftButton
          icon="sliders"
          text="Customise"
          label={`Customise ${name}`}
          style={[styles.button, styles.long, room]}
          onPress={() => onCustomise(product)}
        />
        <SoftButton
          icon={isBoosted ? 'zap' : 'plus'}
          text={isBoosted ? 'Boosted' : 'Boost'}
          label={isBoosted ? `Stop boosting ${name}` : `Boost ${name}`}
          color={isBoosted ? colors.white : colors.successStrong}
          background={isBoosted ? colors.successStrong : colors.surface}
          busy={running}
          style={[styles.button, styles.boost, room]}
          onPress={() => void start(() => onToggle(product))}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flex: 1,
    gap: 8,
    padding: 12,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.sm,
    backgroundColor: colors.surface,
  },
  boosted: { borderColor: colors.successStrong },
  top: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 1 },
  name: { ...type.heading, color: colors.text },
  line: { ...type.label, color: colors.textSecondary },
  badge: { ...type.strong, color: colors.successStrong },
  results: { ...type.tag, color: colors.text },
  sold: { color: colors.successStrong },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 'auto' },
  button: { flex: 1, paddingHorizontal: 4 },
  long: { flex: 1.2 },
  boost: { borderWidth: 1, borderColor: colors.successStrong },
});
