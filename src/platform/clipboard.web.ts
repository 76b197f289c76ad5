export const clipboard = {
  copy: async (text: string): Promise<void> => {
    await globalThis.navigator?.clipboard?.writeText(text);
  },
};
