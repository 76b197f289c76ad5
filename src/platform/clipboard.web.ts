export const clipboard = {
  copy: async (text: string): Promise<void> => {
    await globalThis.navigator?.clipboard?.writeText(text);
  },
  paste: async (): Promise<string> => (await globalThis.navigator?.clipboard?.readText()) ?? '',
};
