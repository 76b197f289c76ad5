type Run = (script: string) => void;
type Call = { resolve: (answer: never) => void; reject: (error: Error) => void };
type Answer = { id?: number; ok?: boolean; r?: unknown; e?: string };

/** How long a box may take to open. */
const OPENING_MS = 4000;

/** Has a print pack draw, in the box that a PackHost keeps open for it. */
export class PackEngine {
  private readonly name: string;
  /** What the pack defines, and the function of it that draws. */
  private readonly object: string;
  private readonly method: string;
  private readonly limitMs: number;
  /** Brings a new box; none while no host is on the screen. */
  private renew: (() => void) | null = null;
  private run: Run | null = null;
  private onOpen = new Set<() => void>();
  /** The pack in the box. */
  private loaded = '';
  private calls = new Map<number, Call>();
  private count = 0;

  constructor(name: string, object: string, method: string, limitMs: number) {
    this.name = name;
    this.object = object;
    this.method = method;
    this.limitMs = limitMs;
  }

  /** For the host: answers what to do when it leaves. */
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

  /** What is being drawn is lost with the box. */
  readonly close = (): void => {
    this.run = null;
    for (const { reject } of [...this.calls.values()]) reject(new Error(`${this.name} engine not ready`));
    this.renew?.();
  };

  /** Waits for a box that is on its way. False at once where no host keeps one. */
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
    // Whichever way the pack defines it, the next scripts find it.
    if (this.loaded !== pack) run(`${pack}\n;globalThis.${object} = ${object};`);
    this.loaded = pack;
    const id = ++this.count;
    // A script that hangs lets nothing else run in its box.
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
