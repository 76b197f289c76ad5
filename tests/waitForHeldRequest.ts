import { waitFor } from '@testing-library/react-native';

/**
 * Waits until the back office has received the request that it is told to hold. On a busy machine the next
 * request could otherwise arrive first.
 */
export const waitForHeldRequest = (): Promise<void> =>
  waitFor(() => expect(office.faults.held).toBeGreaterThan(0));
