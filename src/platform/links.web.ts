const LINK = 'link';

const listeners = new Set<(url: string) => void>();

/** Opens a link while the app runs, as another app on a phone would. */
export function followLink(url: string): void {
  for (const hear of listeners) hear(url);
}

export const links = {
  open: async (url: string): Promise<void> => {
    globalThis.open?.(url, '_blank', 'noopener');
  },
  canOpen: async (url: string): Promise<boolean> => /^(https?|tel|mailto):/.test(url),

  /** A page that is opened with "?link=kvr://…" counts as opened by that link, once. */
  async takeInitialLink(): Promise<string | null> {
    if (!globalThis.location) return null;
    const page = new URL(globalThis.location.href);
    const link = page.searchParams.get(LINK);
    page.searchParams.delete(LINK);
    if (link) globalThis.history.replaceState(globalThis.history.state, '', page);
    return link;
  },

  listen(hear: (url: string) => void): () => void {
    listeners.add(hear);
    return () => {
      listeners.delete(hear);
    };
  },

  openAppSettings: async (): Promise<void> => {},
};
