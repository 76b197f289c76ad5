import { waitFor } from '@testing-library/react-native';

/** Waits until the back office holds a request back. On a busy machine the next one could be there before it. */
export const isHeld = (): Promise<void> => waitFor(() => expect(office.faults.held).toBeGreaterThan(0));
