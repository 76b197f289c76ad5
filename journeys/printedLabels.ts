import type { Page } from 'playwright-core';

/** What came out of the label printer, as it lies beside the app. */
export const printedLabels = (page: Page): Promise<string[]> =>
  page
    .locator('#counter img')
    .evaluateAll((labels) =>
      Promise.all(labels.map((label) => fetch((label as HTMLImageElement).src).then((file) => file.text()))),
    );
