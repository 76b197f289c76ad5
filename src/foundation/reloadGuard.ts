import { useEffect } from 'react';

/** Everybody who would lose something if the app restarted by itself now. */
const guards = new Set<object>();

/** While `active`, a downloaded update waits: for editors with changes, open pickers, running saves. */
export function useReloadGuard(active: boolean): void {
  useEffect(() => {
    if (!active) return;
    const guard = {};
    guards.add(guard);
    return () => {
      guards.delete(guard);
    };
  }, [active]);
}

export const mayReload = (): boolean => guards.size === 0;
