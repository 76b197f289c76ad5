import { defaultGrade } from '../catalogue/pricing';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import type { ScanVerdict } from '../scanner/useCodeScans';
import { counter } from './cart/cartStore';

/** Puts scanned goods into the bill. Without a grade they have no rate to be sold at. */
export function addScanned(product: CatalogProduct): ScanVerdict | void {
  if (!defaultGrade(product)) return { ok: false, text: `⚠️ No rate yet: ${product.name}` };
  counter.quickAdd(product);
}
