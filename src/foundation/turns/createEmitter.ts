type Emitter<Args extends unknown[]> = {
  /** Subscribes a listener and returns the function that removes it. Adding the same function twice has no effect. */
  add(listener: (...args: Args) => void): () => void;
  /** Calls all listeners in the order in which they were added. If one throws, the others are still called. */
  emit(...args: Args): void;
};

/** An event emitter for one event. `warning` is logged together with the error when a listener throws. */
export function createEmitter<Args extends unknown[]>(
  warning = '[listeners] a listener failed',
): Emitter<Args> {
  const listeners = new Set<(...args: Args) => void>();
  return {
    add(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    emit(...args) {
      for (const listener of [...listeners]) {
        try {
          listener(...args);
        } catch (error) {
          console.warn(warning, error);
        }
      }
    },
  };
}
