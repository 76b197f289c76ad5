import chromium from '@sparticuz/chromium';

/** Before all journeys: the first ones start side by side, and would open a browser that another is still unpacking. */
export async function globalSetup(): Promise<void> {
  if (process.platform === 'linux') await chromium.executablePath();
}
