import assert from 'node:assert/strict';
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';

const ROOT = join(import.meta.dirname, '..');
const LIBRARIES = '{node_modules/{*,@*/*},modules/*}';
const filesAt = (places: string): string[] =>
  globSync(places, { cwd: ROOT }).map((file) => readFileSync(join(ROOT, file), 'utf8'));

/** A rule that keeps classes when the code is shrunk, and whether it also keeps their constructors. */
type Rule = { name: string; above?: string; makes: boolean };

const lastWord = (name: string): string => name.split('.').at(-1)!;

const rules: Rule[] = filesAt(`{${LIBRARIES}/android,node_modules/react-native/ReactAndroid,modules}/*.pro`)
  .flatMap((file) => [
    ...file
      .replace(/#.*/g, '')
      .matchAll(
        /-keep(?:classmembers)?(?:,\w+)*\s+(?:public\s+)?class\s+([\w.*$]+)(?:\s+(?:extends|implements)\s+([\w.]+))?\s*(\{[^}]*\})?/g,
      ),
  ])
  .map(([, name, above, members = '']) => ({
    name: name!,
    above: above && lastWord(above),
    makes: /<init>|[{;]\s*(public )?\*;/.test(members),
  }));

/** The parent classes and interfaces of each class. All names are without their packages. */
const parents = new Map<string, string[]>();
const sources = filesAt(`{${LIBRARIES}/android,node_modules/react-native/ReactAndroid}/src/**/*.{kt,java}`);
for (const source of sources) {
  for (const [, name, rest] of source.matchAll(/\b(?:class|interface) (\w+)(?=([^{]*?)(?:\{|\n\s*\n|$))/g)) {
    // Remove the parameters of the constructor, because their types would look like parents.
    let above = rest!;
    while (/\([^()]*\)/.test(above)) above = above.replace(/\([^()]*\)/g, '');
    parents.set(name!, [...(parents.get(name!) ?? []), ...(above.match(/\b[A-Z]\w+/g) ?? [])]);
  }
}

function isOf(name: string, above: string, seen = new Set<string>()): boolean {
  if (name === above) return true;
  if (seen.has(name)) return false;
  seen.add(name);
  return (parents.get(name) ?? []).some((one) => isOf(one, above, seen));
}

/** Whether a rule keeps a class and its constructor in the release package. */
const isKept = (full: string): boolean =>
  rules.some(({ name, above, makes }) => {
    const pattern = new RegExp(`^${name.replace(/\./g, '\\.').replace(/\*+/g, '.*')}$`);
    return makes && pattern.test(full) && (!above || isOf(lastWord(full), above));
  });

const found = (pattern: RegExp, texts: string[]): string[] => [
  ...new Set(texts.flatMap((text) => [...text.matchAll(pattern)].map(([, name]) => name!))),
];

const REACHED_BY_NAME = {
  'a module of a library or of our own': filesAt(`${LIBRARIES}/expo-module.config.json`).flatMap(
    (file) => (JSON.parse(file) as { android?: { modules?: string[] } }).android?.modules ?? [],
  ),
  'a view of such a module': found(/\bView\((\w+)::class\)/g, sources),
  'a part that the manifest names': found(
    /firebase\.components:([\w.]+)/g,
    filesAt(`${LIBRARIES}/android/src/main/AndroidManifest.xml`),
  ),
};

for (const [what, classes] of Object.entries(REACHED_BY_NAME)) {
  test(`the release package can still make ${what}`, () => {
    assert.ok(classes.length);
    for (const name of classes) assert.ok(isKept(name), `No rule keeps ${name}`);
  });
}
