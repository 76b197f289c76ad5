import { defaultGrade, hasPrice } from '../catalogue/pricing';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import type { ScanVerdict } from '../scanner/useCodeScans';
import { posActions } from './cart/cartStore';

/** Adds a scanned product to the bill. If it has no price yet, returns a message for the scanner instead. */
export function addScannedProduct(product: CatalogProduct): ScanVerdict | void {
  const grade = defaultGrade(product);
  if (!grade || !hasPrice(product, grade)) return { ok: false, text: `⚠️ No rate yet: ${product.name}` };
  posActions.quickAdd(product);
}
