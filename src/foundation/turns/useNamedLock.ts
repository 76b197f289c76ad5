import { create } from 'zustand';

/** The names of all locks that are held at the moment. */
const useHeldLocks = create<Record<string, boolean>>(() => ({}));

/** Whether the lock with this name is held, that is, whether its work is still running. */
export const isLockHeld = (name: string): boolean => useHeldLocks.getState()[name] ?? false;

/**
 * Runs `work` while holding the lock with this name. If the lock is already held, the work is skipped, not queued.
 * Given several names, it takes those that are free, and is skipped only if none is.
 */
export async function runUnlessLocked(name: string | string[], work: () => Promise<void>): Promise<void> {
  const free = [name].flat().filter((lockName) => !isLockHeld(lockName));
  if (!free.length) return;
  const setHeld = (isHeld: boolean): void =>
    useHeldLocks.setState(Object.fromEntries(free.map((lockName) => [lockName, isHeld])));
  setHeld(true);
  try {
    await work();
  } finally {
    setHeld(false);
  }
}

/**
 * Hook for `runUnlessLocked`. The lock belongs to the app, not to the component: when a sheet is closed and opened
 * again while its work runs, `running` is still true and `start` does nothing.
 */
export const useNamedLock = (name: string) => ({
  running: useHeldLocks((held) => held[name] ?? false),
  start: (work: () => Promise<void>): Promise<void> => runUnlessLocked(name, work),
});

/** Whether any lock is held whose name starts with this prefix. */
export const useIsAnyLockHeld = (prefix: string): boolean =>
  useHeldLocks((held) => Object.keys(held).some((name) => held[name] && name.startsWith(prefix)));
