import type { Place } from './mapSight';

export const GLIDE_MS = 900;

/** In dots. Nobody sees a shorter way, and with many who move each costs a frame. */
export const LEAST_WAY = 3;

/** Which part of a way is left after so long. It slows down towards the end. */
export const glideLeft = (ms: number): number => Math.max(0, 1 - ms / GLIDE_MS) ** 2;

/** What moves on a town's map moves a few dots in a second: a step for each frame would show nothing more. */
const STEP_MS = 50;

const steps = new Set<() => void>();
let timer: ReturnType<typeof setInterval> | undefined;

/** All that glide share one clock. */
function follow(step: () => void): () => void {
  steps.add(step);
  timer ??= setInterval(() => [...steps].forEach((next) => next()), STEP_MS);
  return () => {
    steps.delete(step);
    if (steps.size) return;
    clearInterval(timer);
    timer = undefined;
  };
}

/** Leads from one place to another. Answers how to stop it on its way. */
export function glide(from: Place, to: Place, move: (place: Place) => void): () => void {
  if (from.lat === to.lat && from.lng === to.lng) return () => {};
  const start = performance.now();
  const stop = follow(() => {
    const left = glideLeft(performance.now() - start);
    move({ lat: to.lat + (from.lat - to.lat) * left, lng: to.lng + (from.lng - to.lng) * left });
    if (!left) stop();
  });
  return stop;
}
