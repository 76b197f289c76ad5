import { useEffect } from 'react';

/** Everybody who would lose something if the app restarted by itself now. */
const guards = new Set<object>();

/** Keeps a downloaded update waiting until the answered release is called. */
export function holdReload(): () => void {
  const guard = {};
  guards.add(guard);
  return () => {
    guards.delete(guard);
  };
}

/** Keeps a downloaded update waiting while `active`: for editors with changes and open pickers. Open modals do it by themselves. */
export function useReloadGuard(active: boolean): void {
  useEffect(() => (active ? holdReload() : undefined), [active]);
}

export const mayReload = (): boolean => guards.size === 0;
