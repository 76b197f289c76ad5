type Run = (script: string) => void;
type Call = { resolve: (answer: never) => void; reject: (error: Error) => void };
type Answer = { id?: number; ok?: boolean; r?: unknown; e?: string };

/** How long the sandbox may take to open. */
const OPENING_MS = 4000;

/**
 * Runs a print pack, which is a script of the back office that draws labels or slips. It runs in a sandbox that
 * belongs to a mounted host component.
 */
export class PrintPackEngine {
  private readonly name: string;
  /** Names of the global object that the pack defines, and of its method that draws. */
  private readonly object: string;
  private readonly method: string;
  private readonly limitMs: number;
  /** Replaces the sandbox by a new one; null while no host component is mounted. */
  private renew: (() => void) | null = null;
  private run: Run | null = null;
  private onOpen = new Set<() => void>();
  /** The pack that has been loaded into the sandbox. */
  private loaded = '';
  private calls = new Map<number, Call>();
  private count = 0;

  constructor(name: string, object: string, method: string, limitMs: number) {
    this.name = name;
    this.object = object;
    this.method = method;
    this.limitMs = limitMs;
  }

  /** Called by the host component when it mounts. Returns what it has to call when it unmounts. */
  readonly attach = (renew: () => void): (() => void) => {
    this.renew = renew;
    return () => {
      this.renew = null;
      this.close();
    };
  };

  readonly open = (run: Run): void => {
    this.run = run;
    this.loaded = '';
    for (const tell of this.onOpen) tell();
  };

  readonly hear = (text: string): void => {
    let answer: Answer | null;
    try {
      answer = JSON.parse(text) as Answer | null;
    } catch {
      return;
    }
    const call = this.calls.get(answer?.id ?? 0);
    if (answer?.ok && answer.r) call?.resolve(answer.r as never);
    else call?.reject(new Error(answer?.e || `${this.name} drawing failed`));
  };

  /** Closes the sandbox, and opens a new one if a host component is mounted. Running drawings fail. */
  readonly close = (): void => {
    this.run = null;
    for (const { reject } of [...this.calls.values()]) reject(new Error(`${this.name} engine not ready`));
    this.renew?.();
  };

  /** Waits for a sandbox that is still opening. Returns false at once if no host component is mounted. */
  isReady(): Promise<boolean> {
    if (this.run || !this.renew) return Promise.resolve(!!this.run);
    return new Promise((resolve) => {
      const tell = (): void => {
        this.onOpen.delete(tell);
        clearTimeout(timer);
        resolve(!!this.run);
      };
      const timer = setTimeout(tell, OPENING_MS);
      this.onOpen.add(tell);
    });
  }

  draw<T>(pack: string, input: object): Promise<T> {
    const { run, object, method, name } = this;
    if (!run) return Promise.reject(new Error(`${name} engine not ready`));
    // Make the pack's object global, however the pack declares it, so that later scripts find it.
    if (this.loaded !== pack) run(`${pack}\n;globalThis.${object} = ${object};`);
    this.loaded = pack;
    const id = ++this.count;
    // A script that hangs blocks the whole sandbox, so a new sandbox has to replace it.
    const timer = setTimeout(() => {
      this.calls.get(id)?.reject(new Error(`${name} drawing timed out`));
      this.close();
    }, this.limitMs);
    const answer = new Promise<T>((resolve, reject) => this.calls.set(id, { resolve, reject }));
    run(`Promise.resolve().then(() => ${object}.${method}(${JSON.stringify(input)})).then(
      (r) => ({ id: ${id}, ok: true, r }),
      (error) => ({ id: ${id}, ok: false, e: String(error?.message ?? error) }),
    ).then((answer) => parent.postMessage(JSON.stringify(answer), '*'));`);
    return answer.finally(() => {
      clearTimeout(timer);
      this.calls.delete(id);
    });
  }
}
