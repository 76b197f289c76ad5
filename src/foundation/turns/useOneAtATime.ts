import { create } from 'zustand';

const useRunning = create<Record<string, boolean>>(() => ({}));

/** Whether work runs under a name. */
export const isRunning = (name: string): boolean => useRunning.getState()[name] ?? false;

/**
 * Runs work under a name, and no second one beside it. Work on several things takes all their names, but for
 * those under which something runs already.
 */
export async function oneAtATime(name: string | string[], work: () => Promise<void>): Promise<void> {
  const free = [name].flat().filter((one) => !isRunning(one));
  if (!free.length) return;
  const mark = (runs: boolean): void =>
    useRunning.setState(Object.fromEntries(free.map((one) => [one, runs])));
  mark(true);
  try {
    await work();
  } finally {
    mark(false);
  }
}

/**
 * Work that goes on when whatever started it has been closed. Opened again, or somewhere else, it is
 * seen to run and starts no second time.
 */
export const useOneAtATime = (name: string) => ({
  running: useRunning((works) => works[name] ?? false),
  start: (work: () => Promise<void>): Promise<void> => oneAtATime(name, work),
});

/** Whether any work runs whose name begins so. */
export const useAnyRunning = (beginning: string): boolean =>
  useRunning((works) => Object.keys(works).some((name) => works[name] && name.startsWith(beginning)));
