type Listener = (...news: unknown[]) => void;

/** The base class of Expo's modules, and of the objects that they return. */
export class EventEmitter {
  private readonly listeners = new Map<string, Set<Listener>>();

  addListener(event: string, listener: Listener): { remove(): void } {
    const all = this.listeners.get(event) ?? new Set();
    this.listeners.set(event, all.add(listener));
    return { remove: () => all.delete(listener) };
  }

  removeListener(event: string, listener: Listener): void {
    this.listeners.get(event)?.delete(listener);
  }

  removeAllListeners(event: string): void {
    this.listeners.delete(event);
  }

  listenerCount(event: string): number {
    return this.listeners.get(event)?.size ?? 0;
  }

  emit(event: string, ...news: unknown[]): void {
    for (const listener of [...(this.listeners.get(event) ?? [])]) listener(...news);
  }
}

export class SharedObject extends EventEmitter {
  release(): void {}
}
