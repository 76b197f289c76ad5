import { productById } from '../../catalogue/productIndex';
import { Text } from '../../foundation/kit/Text';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { sameId } from '../../foundation/records/ids';
import type { CartLine } from '../../foundation/records/saleRecords';
import { totalStock } from '../../foundation/texts/amounts';
import { checkoutStyles } from '../checkout/checkoutStyles';

/** Names the goods of a bill that have run out since they came into it, or whose grade the shop has given up. */
export function RanOut({ lines, products }: { lines: CartLine[]; products: CatalogProduct[] }) {
  const out = lines.filter(({ product_id, quality_id }) => {
    const product = productById(products, product_id);
    return (
      product && (totalStock(product) <= 0 || !product.qualities.some(({ id }) => sameId(id, quality_id)))
    );
  });
  if (!out.length) return null;
  const names = [...new Set(out.map(({ product_name }) => product_name))];
  return (
    <Text accessibilityRole="alert" style={checkoutStyles.warning}>
      ⚠️ Not in stock: {names.join(', ')}
    </Text>
  );
}
