import { useEffect } from 'react';

/** One entry for each place in the app where data would be lost if the app restarted now. */
const guards = new Set<object>();

/** Postpones the restart for a downloaded update until the returned function is called. */
export function holdReload(): () => void {
  const guard = {};
  guards.add(guard);
  return () => {
    guards.delete(guard);
  };
}

/**
 * Postpones the restart for a downloaded update while `active`, for editors with unsaved changes and open pickers. Open
 * modals already do this themselves.
 */
export function useReloadGuard(active: boolean): void {
  useEffect(() => (active ? holdReload() : undefined), [active]);
}

export const mayReload = (): boolean => guards.size === 0;
