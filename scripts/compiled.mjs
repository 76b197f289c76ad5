// Reports the components and hooks that React Compiler silently skips. They would render again at every change.
import { createHash } from 'node:crypto';
import { globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

const root = join(import.meta.dirname, '..');
const requireFrom = (name) => createRequire(createRequire(import.meta.url).resolve(`${name}/package.json`));
const plugin = requireFrom('babel-preset-expo').resolve('babel-plugin-react-compiler');

const CACHE = join(root, 'node_modules/.cache/compiled.json');
let known = {};
try {
  known = JSON.parse(readFileSync(CACHE, 'utf8'));
} catch {
  // Without a cache all files are checked.
}

/** The functions of a file that the compiler skips, each with its line and the reason. */
async function skippedIn(file, source) {
  const { transformSync } = (await import('@babel/core')).default;
  const skipped = [];
  const logEvent = (_, { kind, fnLoc, detail }) => {
    if (kind === 'CompileError' || kind === 'CompileSkip' || kind === 'PipelineError')
      skipped.push(`${fnLoc?.start.line}: ${detail?.options?.reason ?? detail?.reason ?? kind}`);
  };
  transformSync(source, {
    filename: join(root, file),
    configFile: false,
    babelrc: false,
    code: false,
    parserOpts: { plugins: ['typescript', 'jsx'] },
    plugins: [[plugin, { target: '19', panicThreshold: 'none', logger: { logEvent } }]],
  });
  return skipped;
}

const now = {};
let faults = 0;
for (const file of globSync('src/**/*.{ts,tsx}', { cwd: root })) {
  if (file.includes('.test.')) continue;
  const source = readFileSync(join(root, file), 'utf8');
  // Only components and hooks are compiled.
  if (!file.endsWith('.tsx') && !/\buse[A-Z]/.test(source)) continue;
  const print = createHash('sha1').update(plugin).update(source).digest('base64');
  now[print] = known[print] ?? (await skippedIn(file, source));
  for (const fault of now[print]) {
    faults += 1;
    console.error(`React Compiler skips ${file}:${fault}`);
  }
}
mkdirSync(dirname(CACHE), { recursive: true });
writeFileSync(CACHE, JSON.stringify(now));
process.exit(faults ? 1 : 0);
