/** A browser's sound player that makes no sound and moves on when it is told to. */
export class QuietAudio extends EventTarget {
  /** All since the last `withLoudspeaker`. */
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

  /** The sound has been fetched and lasts so long. */
  arrive(duration: number): void {
    this.duration = duration;
    this.readyState = 4;
    this.tell('canplay');
  }

  /** It has played up to here. */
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

/** Gives a test file's phone a sound system. */
export function withLoudspeaker(): void {
  beforeEach(() => {
    QuietAudio.all = [];
    Object.assign(globalThis, { Audio: QuietAudio });
  });
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'Audio');
  });
}
