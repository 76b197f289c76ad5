import { answersIn } from './phoneFetch';

/**
 * Lets every answer come in, also those to what it does here: for those that change nothing which a test
 * could wait for.
 */
export async function settle(doing?: () => unknown): Promise<void> {
  await doing?.();
  await answersIn();
}
