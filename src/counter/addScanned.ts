import { defaultGrade, hasPrice } from '../catalogue/pricing';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import type { ScanVerdict } from '../scanner/useCodeScans';
import { counter } from './cart/cartStore';

/** Puts scanned goods into the bill. As long as their grade has no rate, nobody knows what they cost. */
export function addScanned(product: CatalogProduct): ScanVerdict | void {
  const grade = defaultGrade(product);
  if (!grade || !hasPrice(product, grade)) return { ok: false, text: `⚠️ No rate yet: ${product.name}` };
  counter.quickAdd(product);
}
