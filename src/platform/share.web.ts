export const share = {
  text: async (text: string, title?: string): Promise<void> => {
    await globalThis.navigator?.share?.({ text, title });
  },
};
