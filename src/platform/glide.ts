import type { Place } from './mapBounds';

export const GLIDE_MS = 900;

/**
 * Shortest move in points that is animated. Nobody would see a shorter one, and with many markers each animation
 * costs frames.
 */
export const SHORTEST_GLIDE = 3;

/** The fraction of the way that is left after `ms` milliseconds. The movement slows down towards its end. */
export const remainingGlide = (ms: number): number => Math.max(0, 1 - ms / GLIDE_MS) ** 2;

/** Markers move only a few points in a second, so a step for each frame would look no smoother. */
const TICK_MS = 50;

const steps = new Set<() => void>();
let timer: ReturnType<typeof setInterval> | undefined;

/** Calls `step` at each tick. All running animations share one timer. */
function onEachTick(step: () => void): () => void {
  steps.add(step);
  timer ??= setInterval(() => [...steps].forEach((next) => next()), TICK_MS);
  return () => {
    steps.delete(step);
    if (steps.size) return;
    clearInterval(timer);
    timer = undefined;
  };
}

/** Moves from one place to another in small steps. Returns a function that stops the movement. */
export function glideBetween(from: Place, to: Place, move: (place: Place) => void): () => void {
  if (from.lat === to.lat && from.lng === to.lng) return () => {};
  const start = performance.now();
  const stop = onEachTick(() => {
    const left = remainingGlide(performance.now() - start);
    move({ lat: to.lat + (from.lat - to.lat) * left, lng: to.lng + (from.lng - to.lng) * left });
    if (!left) stop();
  });
  return stop;
}
