import type { Page } from 'playwright-core';

/** What the demo's label printer has printed. It is shown beside the app. */
export const printedLabels = (page: Page): Promise<string[]> =>
  page
    .locator('#counter img')
    .evaluateAll((labels) =>
      Promise.all(labels.map((label) => fetch((label as HTMLImageElement).src).then((file) => file.text()))),
    );
