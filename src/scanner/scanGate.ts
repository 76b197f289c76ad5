type Sighting = { seenAt: number; acceptedAt: number; left: boolean };

const MEMORY_CODES = 64;
const MEMORY_MS = 60_000;

/**
 * Tells a new scan from the many sightings of a code that stays in front of the camera: ask `poll`
 * once for each sighting and tell `take` when it was used. Times are in milliseconds of `performance`.
 */
export class ScanGate {
  /** A code has left the view when two of its sightings lie this far apart. */
  private readonly leaveMs: number;
  /** A code that left is taken again only this long after it was last taken. */
  private readonly rearmMs: number;
  /** After any scan nothing is taken for this long. */
  private readonly gapMs: number;
  private readonly seen = new Map<string, Sighting>();
  private lastAcceptAt = -Infinity;

  constructor(leaveMs = 700, rearmMs = 1000, gapMs = 250) {
    this.leaveMs = leaveMs;
    this.rearmMs = rearmMs;
    this.gapMs = gapMs;
  }

  /** Whether this sighting of a code may count as a new scan. */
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
