/**
 * Opens the page in a new tab without access to this one.
 */
export async function openInAppBrowser(url: string, _toolbarColor: string): Promise<void> {
  globalThis.open?.(url, '_blank', 'noopener');
}
