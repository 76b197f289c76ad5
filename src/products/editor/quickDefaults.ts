import { readStoredValue, storeValue } from '../../foundation/storage/storedValue';
import type { QuickDefaults } from './productForm';

const KEY = '@kvr_product_quick_defaults_v1';

let known: Partial<QuickDefaults> | null = null;

void readStoredValue<QuickDefaults>(KEY).then((kept) => {
  known ??= kept;
});

/** Values of the last new product on this phone; empty when there is none. */
export const quickDefaults = (): Partial<QuickDefaults> => known ?? {};

export function rememberQuickDefaults(defaults: QuickDefaults): void {
  known = defaults;
  storeValue(KEY, defaults);
}
