// Runs before every start and test and installs missing packages. It has to work with any version of Node.js.
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';

const root = new URL('..', import.meta.url);
const read = (path) => {
  try {
    return readFileSync(new URL(path, root), 'utf8');
  } catch {
    return '';
  }
};

/** The packages in a lock file with their versions. npm keeps such a file for the installed ones, too. */
const wanted = (lock) =>
  Object.entries(JSON.parse(lock || '{"packages":{}}').packages)
    .filter(([path, entry]) => path && !entry.optional && !entry.peer)
    .map(([path, entry]) => `${path}@${entry.version}`);

const installed = new Set(wanted(read('node_modules/.package-lock.json')));
if (!installed.size || wanted(read('package-lock.json')).some((entry) => !installed.has(entry))) {
  console.log('Installing packages. This takes a few minutes the first time.');
  // The newer Node.js that some packages need is one of the packages itself.
  const { status } = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  process.exit(status ?? 1);
}
