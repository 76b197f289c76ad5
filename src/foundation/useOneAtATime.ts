import { create } from 'zustand';

const useRunning = create<Record<string, boolean>>(() => ({}));

/**
 * Work that goes on when whatever started it has been closed. Opened again, or somewhere else, it is
 * seen to run and starts no second time.
 */
export function useOneAtATime(name: string) {
  return {
    running: useRunning((works) => works[name] ?? false),
    async start(work: () => Promise<void>): Promise<void> {
      if (useRunning.getState()[name]) return;
      useRunning.setState({ [name]: true });
      try {
        await work();
      } finally {
        useRunning.setState({ [name]: false });
      }
    },
  };
}

/** Whether any work runs whose name begins so. */
export const useAnyRunning = (beginning: string): boolean =>
  useRunning((works) => Object.keys(works).some((name) => works[name] && name.startsWith(beginning)));
