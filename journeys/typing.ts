import type { Page } from 'playwright-core';

type Way = (page: Page, keys: string) => Promise<void>;

/** Key by key, as fast as people type. */
const byKeys: Way = (page, keys) => page.keyboard.type(keys, { delay: 25 });

const pasted: Way = (page, keys) => page.keyboard.insertText(keys);

/**
 * Types like a keyboard for Hindi, or like one that completes words: each key replaces the text that is being
 * composed.
 */
const composed: Way = async (page, keys) => {
  const input = await page.context().newCDPSession(page);
  for (let end = 1; end <= keys.length; end++)
    await input.send('Input.imeSetComposition', {
      text: keys.slice(0, end),
      selectionStart: end,
      selectionEnd: end,
    });
  await input.send('Input.insertText', { text: keys });
  await input.detach();
};

const WAYS = { byKeys, pasted, composed };

/**
 * Types into a field as people do, at its end or `beforeEnd` letters before it. Playwright's `fill`
 * would set the text in one go.
 */
export async function typeInto(
  page: Page,
  label: string,
  keys: string,
  { way = 'byKeys', beforeEnd = 0 }: { way?: keyof typeof WAYS; beforeEnd?: number } = {},
): Promise<void> {
  const field = page.getByLabel(label, { exact: true });
  await field.click();
  await page.keyboard.press('End');
  for (let left = beforeEnd; left > 0; left--) await page.keyboard.press('ArrowLeft');
  await WAYS[way](page, keys);
}
