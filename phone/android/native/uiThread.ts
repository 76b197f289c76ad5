import vm from 'node:vm';
import type { App } from '../app.ts';
import type { Global } from '../engine.ts';
import type { View } from '../screen.ts';

/** One frame of the screen, in milliseconds. */
const FRAME_MS = 1000 / 60;

/** A reference that one engine passes to the other. Each engine turns it into a value of its own. */
type Handle = object;
type Open = (engine: Global) => unknown;
type Moved = { shadowNodeWrapper: View; updates: View['props'] };
type Listener = { event: string; tag: number; hear: Handle };

/** Builds a value from what the other engine has passed, with the library's own function. */
const unpack = (engine: Global, kind: string, ...input: unknown[]): unknown =>
  engine[`__${kind}Unpacker`](...input);

/** Accepts calls to all other functions of the native side, and ignores them. */
const quiet = <T extends object>(known: T): T =>
  new Proxy(known, { get: (_, name) => Reflect.get(known, name) ?? (() => undefined) });

/**
 * The second JavaScript engine, in which animations and gestures run, as on a phone. It knows only those
 * functions and values of the script that were passed to it, and goes on while the script is busy.
 */
export class UiThread {
  private readonly engine = vm.runInContext('globalThis', vm.createContext()) as Global;
  private readonly openers = new WeakMap<Handle, Open>();
  private readonly shared = new WeakMap<object, { value: unknown }>();
  private readonly listeners = new Map<number, Listener>();
  private readonly app: App;
  private drawFrame: (now: number) => void = () => {};
  private frameWaits = false;

  constructor(app: App) {
    this.app = app;
    const { engine } = this;
    let queue: (act: unknown) => number;
    // The library asks for frames without end. Here a frame is only drawn when something waits for it.
    Object.defineProperty(engine, 'requestAnimationFrame', {
      get: () => (act: unknown) => {
        this.drawSoon();
        return queue(act);
      },
      set(own: typeof queue) {
        queue = own;
      },
    });
    const creators = Object.entries(this.worklets).filter(([name]) => name.startsWith('create'));
    Object.assign(engine, Object.fromEntries(creators.map(([name, create]) => [`_${name}`, create])), {
      global: engine,
      __DEV__: false,
      __RUNTIME_KIND: 2,
      __workletsModuleProxy: quiet(this.worklets),
      __nativeRequestAnimationFrame: (draw: typeof this.drawFrame) => void (this.drawFrame = draw),
      __drainMicrotasks() {},
      HermesInternal: { enqueueJob: queueMicrotask },
      performance: { now: this.now },
      _getAnimationTimestamp: this.now,
      _updateProps: (moved: Moved[]) =>
        moved.forEach(({ shadowNodeWrapper, updates }) => app.screen.animate(shadowNodeWrapper, updates)),
      _maybeFlushUIUpdatesQueue() {},
    });
  }

  private readonly now = (): number => this.app.global.performance.now() as number;

  private drawSoon(): void {
    if (this.frameWaits) return;
    this.frameWaits = true;
    this.app.clock.setTimeout(() => {
      this.frameWaits = false;
      this.drawFrame(this.now());
    }, FRAME_MS);
  }

  private hand(open: Open, { once = true, handle = {} as Handle } = {}): Handle {
    const opened = new Map<Global, unknown>();
    this.openers.set(handle, (engine) => {
      if (once && opened.has(engine)) return opened.get(engine);
      const value = open(engine);
      opened.set(engine, value);
      return value;
    });
    return Object.assign(handle, { __serializableRef: true });
  }

  private open(handle: unknown, engine: Global): unknown {
    const open = this.openers.get(handle as Handle);
    return open ? open(engine) : handle;
  }

  private run(work: Handle, ...input: unknown[]): unknown {
    return (this.open(work, this.engine) as (...input: unknown[]) => unknown)(...input);
  }

  /** Sends an event of a view, such as a gesture, to its listeners. */
  tell(tag: number, event: string, news: object): void {
    for (const listener of this.listeners.values()) {
      if (listener.tag === tag && listener.event === event) {
        this.run(listener.hear, this.now(), { ...news, eventName: event });
      }
    }
    this.drawSoon();
  }

  private readonly plain = (value?: unknown): Handle => this.hand(() => value);

  private readonly fields = (fields: Record<string, unknown>, engine: Global): object => {
    const object = new engine.Object() as Record<string, unknown>;
    for (const [name, value] of Object.entries(fields)) object[name] = this.open(value, engine);
    return object;
  };

  /** The native side of the library that runs code in this engine. */
  private readonly worklets = {
    loadUnpackersWithCode: (...files: string[]): void => {
      // Each file comes with its location and its source map.
      for (let at = 0; at < files.length; at += 3) this.engine.eval(files[at])();
    },
    createSerializableString: this.plain,
    createSerializableNumber: this.plain,
    createSerializableBoolean: this.plain,
    createSerializableUndefined: this.plain,
    createSerializableNull: () => this.plain(null),
    createSerializableHostObject: this.plain,
    createSerializableArray: (values: unknown[], keeps?: boolean): Handle =>
      this.hand((engine) => engine.Array.from(values, (value: unknown) => this.open(value, engine)), {
        once: keeps,
      }),
    createSerializableObject: (fields: Record<string, unknown>, keeps?: boolean): Handle =>
      this.hand((engine) => this.fields(fields, engine), { once: keeps }),
    createSerializableSet: (values: unknown[]): Handle =>
      this.hand((engine) => new engine.Set(values.map((value) => this.open(value, engine)))),
    createSerializableMap: (names: unknown[], values: unknown[]): Handle =>
      this.hand(
        (engine) =>
          new engine.Map(names.map((name, at) => [this.open(name, engine), this.open(values[at], engine)])),
      ),
    createSerializableRegExp: (pattern: string, flags: string): Handle =>
      this.hand((engine) => new engine.RegExp(pattern, flags)),
    createSerializableWorklet: (fields: Record<string, unknown>): Handle =>
      this.hand((engine) => unpack(engine, 'value', this.fields(fields, engine))),
    /** This engine knows only the names of the script's other functions. */
    createSerializableNonWorkletFunction: (act: object, name?: string): Handle =>
      this.hand((engine) => {
        if (engine !== this.engine) return act;
        const guard = unpack(engine, 'remoteFunction', name) as object;
        this.openers.set(guard, (asking) => (asking === this.engine ? guard : act));
        return guard;
      }),
    createShareable: (_host: number, first: Handle, _sync: boolean, decorate: Handle): Handle => {
      const handle: Handle = {};
      return this.hand(
        (engine) =>
          engine === this.engine
            ? unpack(engine, 'shareableHost', this.open(first, engine), this.open(decorate, engine))
            : handle,
        { handle },
      );
    },
    createSynchronizable: (value: unknown, isFixed: boolean): Handle => {
      const cell = { value };
      const handle: Handle = {};
      this.shared.set(handle, cell);
      return this.hand(
        (engine) => {
          if (engine !== this.engine) return handle;
          const own = {};
          this.shared.set(own, cell);
          return unpack(engine, 'synchronizable', own, isFixed);
        },
        { handle },
      );
    },
    synchronizableGetDirty: (handle: Handle) => this.shared.get(handle)!.value,
    synchronizableSetDirty: (handle: Handle, value: unknown) => void (this.shared.get(handle)!.value = value),
    runOnUISync: (work: Handle) => this.open(this.run(work), this.app.global),
    scheduleOnUI: (works: Handle, inputs: Handle): void =>
      this.app.soon(() => {
        const all = this.open(inputs, this.engine) as unknown[][];
        (this.open(works, this.engine) as ((...input: unknown[]) => void)[]).forEach((work, at) =>
          work(...all[at]!),
        );
        this.drawSoon();
      }),
    scheduleOnRN: (act: Handle, input?: Handle): void =>
      this.app.soon(() => {
        const { global } = this.app;
        (this.open(act, global) as (...input: unknown[]) => void)(
          ...((this.open(input, global) as unknown[] | undefined) ?? []),
        );
      }),
    getStaticFeatureFlag: () => false,
    getUIRuntimeHolder: () => ({}),
    getUISchedulerHolder: () => ({}),
  };

  private readonly animations = {
    registerEventHandler: (hear: Handle, event: string, tag: number): number => {
      const id = this.listeners.size ? Math.max(...this.listeners.keys()) + 1 : 1;
      this.listeners.set(id, { hear, event, tag });
      return id;
    },
    unregisterEventHandler: (id: number) => void this.listeners.delete(id),
    getStaticFeatureFlag: () => false,
    getSettledUpdates: () => [],
  };

  readonly modules = {
    WorkletsModule: {
      installTurboModule: () =>
        Object.assign(this.app.global, { __workletsModuleProxy: quiet(this.worklets) }),
    },
    ReanimatedModule: {
      installTurboModule: () =>
        Object.assign(this.app.global, { __reanimatedModuleProxy: quiet(this.animations) }),
    },
  };
}
