import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/** Signs the demo shop's tokens and print packs. Each process makes its own, unless it keeps one. */
export let demoKey = randomBytes(32);

/**
 * Takes the key from a file of this machine, made at the first start: people stay signed in over a restart, and a
 * package that was built for the demo shop goes on printing.
 */
export function keepKeyIn(file: string): void {
  try {
    demoKey = readFileSync(file);
  } catch {
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, demoKey, { mode: 0o600 });
  }
}
