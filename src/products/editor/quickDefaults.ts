import { readStoredValue, storeValue } from '../../foundation/storage/storedValue';
import type { QuickDefaults } from './productForm';

const KEY = '@kvr_product_quick_defaults_v1';

let known: Partial<QuickDefaults> | null = null;

void readStoredValue<QuickDefaults>(KEY).then((kept) => {
  known ??= kept;
});

/** What the form of a new product starts with: values of the last one that was added on this phone, if any. */
export const quickDefaults = (): Partial<QuickDefaults> => known ?? {};

export function rememberQuickDefaults(defaults: QuickDefaults): void {
  known = defaults;
  storeValue(KEY, defaults);
}
