import assert from 'node:assert/strict';
import { test } from 'node:test';
import { findUnreadableTexts } from './findUnreadableTexts.ts';
import { phone } from './phone.ts';

const OWNER = 1;
const shop = phone({ size: 'narrow' });

test('with large letters on a narrow phone no text is cut off on any page', async () => {
  const { page } = shop;
  await page.addInitScript(() => {
    if (window === top) localStorage.setItem('letters', '1.3');
  });
  await shop.signIn(OWNER);
  const menu = page.getByRole('dialog').last().getByRole('button');
  const open = async (): Promise<void> => {
    const menuButton = page.getByRole('button', { name: 'Switch page', exact: true }).first();
    if (!(await menuButton.isVisible())) await shop.press('Open My Account');
    await menuButton.click();
    await menu.nth(9).waitFor();
  };
  await page.getByRole('tab').first().waitFor();
  await open();
  const tiles = await menu.evaluateAll((all) => all.map((tile) => tile.lastElementChild?.textContent ?? ''));
  const lost: Record<string, string[]> = {};
  for (const tile of tiles.filter(Boolean)) {
    await menu.filter({ hasText: tile }).first().click();
    let found: string[];
    let looks = 0;
    do {
      await page.waitForTimeout(900);
      found = await page.evaluate(findUnreadableTexts);
      // On a busy machine a map may still be moving, with a marker at its edge.
    } while (found.length && ++looks < 5);
    if (found.length) lost[tile] = found;
    await open();
  }
  assert.ok(tiles.length > 20);
  assert.deepEqual(lost, {});
});
