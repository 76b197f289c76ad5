/** Stands in for a browser's `Audio`. It is silent and plays only as far as a test says. */
export class QuietAudio extends EventTarget {
  /** All players that the current test has created. */
  static all: QuietAudio[] = [];
  readonly src: string;
  paused = true;
  ended = false;
  error: object | null = null;
  readyState = 0;
  duration = NaN;
  playbackRate = 1;
  private place = 0;

  constructor(src: string) {
    super();
    this.src = src;
    QuietAudio.all.push(this);
  }

  get currentTime(): number {
    return this.place;
  }

  set currentTime(seconds: number) {
    this.place = seconds;
    this.ended = false;
    this.tell('seeked');
  }

  async play(): Promise<void> {
    if (this.ended) this.currentTime = 0;
    this.paused = false;
    this.tell('play');
  }

  pause(): void {
    this.paused = true;
    this.tell('pause');
  }

  load(): void {
    this.error = null;
  }

  /** The sound has loaded; its duration is in seconds. */
  arrive(duration: number): void {
    this.duration = duration;
    this.readyState = 4;
    this.tell('canplay');
  }

  /** The sound has played up to this second. */
  reach(seconds: number): void {
    this.place = seconds;
    this.ended = seconds >= this.duration;
    if (this.ended) this.paused = true;
    this.tell(this.ended ? 'ended' : 'timeupdate');
  }

  private tell(event: string): void {
    this.dispatchEvent(new Event(event));
  }
}

/** Uses this `Audio` in all tests of a file. */
export function mockAudio(): void {
  beforeEach(() => {
    QuietAudio.all = [];
    Object.assign(globalThis, { Audio: QuietAudio });
  });
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'Audio');
  });
}
