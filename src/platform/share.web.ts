export const share = {
  text: async (text: string): Promise<void> => {
    await globalThis.navigator?.share?.({ text });
  },
};
