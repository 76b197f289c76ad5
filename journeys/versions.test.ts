import assert from 'node:assert/strict';
import { test } from 'node:test';
import { visit } from './browser.ts';

test('a phone with an old package is asked to install the new one, and may put it off', async () => {
  const { page, office, close } = await visit();
  try {
    office.shop.manifest = { version: '1.4.0', versionCode: 25 };
    await page.goto(office.url);
    await page.getByText('v1.4.0 (25)').waitFor();
    assert.equal(await page.getByText('Welcome').count(), 0);
    await page.keyboard.press('Escape');
    await page.getByRole('button', { name: 'Remind Me Later' }).click();
    await page.getByRole('textbox').first().waitFor();
    // For this run only.
    await page.reload();
    await page.getByText('Update Required').waitFor();
  } finally {
    await close();
  }
});
