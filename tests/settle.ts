import { answersIn } from './phoneFetch';

/**
 * Lets every answer come in, also those to what it does here: for those that change nothing which a test
 * could wait for.
 */
export async function settle(doing?: () => unknown): Promise<void> {
  await doing?.();
  const act = globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean };
  const before = act.IS_REACT_ACT_ENVIRONMENT;
  // Meanwhile the screen is drawn as on a phone, not when a test says so.
  act.IS_REACT_ACT_ENVIRONMENT = false;
  await answersIn();
  act.IS_REACT_ACT_ENVIRONMENT = before;
}
