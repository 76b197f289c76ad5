import { act } from '@testing-library/react-native';

/** Lets answers come in that change nothing which a test could wait for; also those to what it does here. */
export const settle = (doing?: () => unknown): Promise<void> =>
  act(async () => {
    await doing?.();
    await new Promise((resolve) => setTimeout(resolve, 100));
  });
