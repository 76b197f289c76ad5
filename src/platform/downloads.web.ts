/*
 * Keeps a download in the page's memory: `fetch` turns the answer into an object URL, `keep` saves
 * that URL through a temporary link, and `drop` frees it.
 */
import type { DownloadedFile } from './downloads';

export const downloads = {
  async fetch(url: string, _name: string, headers: Record<string, string> = {}): Promise<DownloadedFile> {
    const answer = await fetch(url, { headers });
    const file = await answer.blob();
    // The blob stays in memory until `drop` revokes its URL, also after an error status.
    return { status: answer.status, uri: URL.createObjectURL(file), type: file.type };
  },

  /** The browser itself chooses a free name. */
  async keep(uri: string, name: string): Promise<string> {
    if (!globalThis.document) return name;
    const link = document.createElement('a');
    link.href = uri;
    link.download = name;
    link.click();
    return name;
  },

  drop: async (uri: string): Promise<void> => URL.revokeObjectURL(uri),
};
