type Detection = { seenAt: number; acceptedAt: number; left: boolean };

const MEMORY_CODES = 64;
const MEMORY_MS = 60_000;

/**
 * Distinguishes new scans from repeated detections of a code that stays in front of the camera. Call `poll`
 * for every detection, and `take` when the code was used. Times are those of `performance.now()`, in
 * milliseconds.
 */
export class ScanGate {
  /** A code counts as having left the view if it was not detected for this long. */
  private readonly leaveMs: number;
  /** A code that has left the view can be scanned again only this long after its last scan. */
  private readonly rearmMs: number;
  /** After any scan, all codes are ignored for this long. */
  private readonly gapMs: number;
  private readonly seen = new Map<string, Detection>();
  private lastAcceptAt = -Infinity;

  constructor(leaveMs = 700, rearmMs = 1000, gapMs = 250) {
    this.leaveMs = leaveMs;
    this.rearmMs = rearmMs;
    this.gapMs = gapMs;
  }

  /** Whether this detection of a code may count as a new scan. */
  poll(code: string, now = performance.now()): boolean {
    if (now < this.lastAcceptAt + this.gapMs) return false;
    const known = this.seen.get(code);
    if (!known) return true;
    if (now >= known.seenAt + this.leaveMs) known.left = true;
    known.seenAt = now;
    return known.left && now >= known.acceptedAt + this.rearmMs;
  }

  take(code: string, now = performance.now()): void {
    this.seen.set(code, { seenAt: now, acceptedAt: now, left: false });
    this.lastAcceptAt = now;
    if (this.seen.size <= MEMORY_CODES) return;
    for (const [other, { seenAt }] of this.seen) {
      if (now - seenAt > MEMORY_MS) this.seen.delete(other);
    }
  }

  reset(): void {
    this.seen.clear();
    this.lastAcceptAt = -Infinity;
  }
}
