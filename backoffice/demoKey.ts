import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/** Signs the demo shop's tokens and print packs. Random in each process, unless one is loaded from a file. */
export let demoKey = randomBytes(32);

/**
 * Loads the key from a file, which the first start creates. So staff stay signed in after a restart, and a
 * package that was built for the demo shop can still print.
 */
export function loadDemoKey(file: string): void {
  try {
    demoKey = readFileSync(file);
  } catch {
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, demoKey, { mode: 0o600 });
  }
}
