export const links = {
  open: async (url: string): Promise<void> => {
    globalThis.open?.(url, '_blank', 'noopener');
  },
  canOpen: async (url: string): Promise<boolean> => /^(https?|tel|mailto):/.test(url),
  openAppSettings: async (): Promise<void> => {},
};
