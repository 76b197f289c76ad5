export const share = {
  text: async (text: string, title?: string): Promise<void> => {
    await globalThis.navigator?.share?.({ text, title });
  },

  takesFiles: (): boolean => !!globalThis.navigator?.canShare,

  async file(uri: string, type?: string, title?: string): Promise<void> {
    const parts = [await (await fetch(uri)).blob()];
    await navigator.share({ files: [new File(parts, 'Shared', { type })], title });
  },
};
