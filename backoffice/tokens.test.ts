import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { keepKeyIn } from './demoKey.ts';
import { printPackKey } from './printPacks.ts';
import { openShop } from './shop.ts';
import { staffOf, tokenFor } from './tokens.ts';

test('tokens and the key of a package stay valid when the demo restarts on the same machine', () => {
  const folder = mkdtempSync(join(tmpdir(), 'kvr-'));
  const shop = openShop();
  keepKeyIn(join(folder, 'here', 'key'));
  const [token, key] = [tokenFor(3), printPackKey()];
  keepKeyIn(join(folder, 'elsewhere', 'key'));
  keepKeyIn(join(folder, 'here', 'key'));
  expect(staffOf(shop, `Bearer ${token}`)?.id).toBe(3);
  expect(printPackKey()).toBe(key);
  rmSync(folder, { recursive: true });
});
