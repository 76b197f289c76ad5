import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openShop } from './shop.ts';
import { keepKeyIn, staffOf, tokenFor } from './tokens.ts';

test('a token outlives a restart of the demo, on the machine that made it', () => {
  const folder = mkdtempSync(join(tmpdir(), 'kvr-'));
  const shop = openShop();
  keepKeyIn(join(folder, 'here', 'key'));
  const token = tokenFor(3);
  keepKeyIn(join(folder, 'elsewhere', 'key'));
  keepKeyIn(join(folder, 'here', 'key'));
  expect(staffOf(shop, `Bearer ${token}`)?.id).toBe(3);
  rmSync(folder, { recursive: true });
});
