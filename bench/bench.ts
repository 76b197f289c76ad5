import { spawnSync } from 'node:child_process';
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { BACK_OFFICE } from '../phone/build.ts';
import { startUp } from '../phone/startUp.ts';
import { exportApp } from '../scripts/exportApp.ts';
import { buildEmptyPage } from './emptyPage.ts';

const ROOT = join(import.meta.dirname, '..');

function run(command: string, ...args: string[]): void {
  const { status } = spawnSync(command, args, {
    cwd: ROOT,
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: process.platform === 'win32',
  });
  if (status !== 0) process.exit(status ?? 1);
}

/** Runs a build without its output, so that only the measurements are printed. */
function build(script: string): void {
  const { status, stdout, stderr } = spawnSync('npm', ['run', script], {
    cwd: ROOT,
    encoding: 'utf8',
    shell: process.platform === 'win32',
  });
  if (status !== 0) throw new Error(`${script} failed\n${stdout}\n${stderr}`);
}

run('jest', '--config', 'bench/jest.config.cjs');

const android = join(ROOT, 'dist', 'android');
exportApp({ platform: 'android', into: android, settings: { EXPO_PUBLIC_BACK_OFFICE_URL: BACK_OFFICE } });
const bundles = join(android, '_expo/static/js/android');
const bytes = readdirSync(bundles).reduce((sum, name) => sum + statSync(join(bundles, name)).size, 0);
console.log(`Android bytecode: ${(bytes / 1e6).toFixed(2)} MB`);

build('build:phone');
console.log(`modules that run before the sign-in screen stands: ${await startUp.signIn()}`);
console.log(`modules that run before the counter stands: ${await startUp.counter()}`);

build('build:web');
const emptySite = buildEmptyPage();
const { measureBrowser } = await import('./browser.ts');
await measureBrowser(emptySite);
