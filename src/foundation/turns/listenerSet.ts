type ListenerSet<Args extends unknown[]> = {
  /** Adds a listener, once however often it is added, and answers its remover. */
  add(listener: (...args: Args) => void): () => void;
  /** Calls everybody in the order of joining. Who fails is skipped and the others still hear. */
  tell(...args: Args): void;
};

/** `complaint` opens the warning about a listener that failed. */
export function listenerSet<Args extends unknown[]>(
  complaint = '[listeners] a listener failed',
): ListenerSet<Args> {
  const listeners = new Set<(...args: Args) => void>();
  return {
    add(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    tell(...args) {
      for (const listener of [...listeners]) {
        try {
          listener(...args);
        } catch (error) {
          console.warn(complaint, error);
        }
      }
    },
  };
}
