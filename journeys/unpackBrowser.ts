import chromium from '@sparticuz/chromium';

/**
 * Unpacks the browser before all tests. The first of them start in parallel, and one might open it while
 * another is still unpacking it.
 */
export async function globalSetup(): Promise<void> {
  if (process.platform === 'linux') await chromium.executablePath();
}
