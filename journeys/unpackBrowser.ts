import chromium from '@sparticuz/chromium';

/**
 * Unpacks the browser before all tests. Otherwise the first tests, which start in parallel, would all unpack it,
 * and one of them might open a browser that is not complete yet.
 */
export async function globalSetup(): Promise<void> {
  if (process.platform === 'linux') await chromium.executablePath();
}
