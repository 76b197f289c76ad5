import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { loadDemoKey } from './demoKey.ts';
import { printPackKey } from './printPacks.ts';
import { createShop } from './shop.ts';
import { staffFromToken, tokenFor } from './tokens.ts';

test('tokens and the key of a package stay valid when the demo restarts on the same machine', () => {
  const folder = mkdtempSync(join(tmpdir(), 'kvr-'));
  const shop = createShop();
  loadDemoKey(join(folder, 'here', 'key'));
  const [token, key] = [tokenFor(3), printPackKey()];
  loadDemoKey(join(folder, 'elsewhere', 'key'));
  loadDemoKey(join(folder, 'here', 'key'));
  expect(staffFromToken(shop, `Bearer ${token}`)?.id).toBe(3);
  expect(printPackKey()).toBe(key);
  rmSync(folder, { recursive: true });
});
