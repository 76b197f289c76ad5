// Names the components and hooks that ask the clock while they are drawn. React Compiler keeps what they are told the
// first time: "Today" is yesterday's on a page that was left open. The time comes in through `useNow` and `useToday`.
import { globSync, readFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';
import ts from 'typescript';

/** Call what they are handed at once. */
const AT_ONCE = /^(map|flatMap|filter|find|findIndex|findLast|some|every|reduce|forEach|sort|from)$/;

/** A function of the app by "file#name". */
const functions = new Map();
/** What each file calls others' things. */
const imported = new Map();

const nameOf = (call) => (ts.isIdentifier(call.expression) ? call.expression.text : '');

/** What runs when a function is called: not what it hands on for later. */
function callsIn(node, found = []) {
  const inner = (child) => {
    if (ts.isFunctionLike(child)) {
      const by = ts.isCallExpression(child.parent) && child.parent.expression;
      if (!by || !ts.isPropertyAccessExpression(by) || !AT_ONCE.test(by.name.text)) return;
    }
    if (ts.isCallExpression(child) || ts.isNewExpression(child)) found.push(child);
    ts.forEachChild(child, inner);
  };
  ts.forEachChild(node, inner);
  return found;
}

for (const file of globSync('src/**/*.{ts,tsx}')) {
  if (/\.test\.|\.d\.ts$|^src\/platform/.test(file)) continue;
  const text = readFileSync(file, 'utf8');
  const source = ts.createSourceFile(file, text, ts.ScriptTarget.Latest, true);
  const from = new Map();
  imported.set(file, from);
  for (const part of source.statements) {
    if (ts.isImportDeclaration(part) && part.importClause?.namedBindings?.elements) {
      const path = normalize(join(dirname(file), part.moduleSpecifier.text));
      for (const { name, propertyName } of part.importClause.namedBindings.elements)
        from.set(name.text, [path, (propertyName ?? name).text]);
    }
    if (ts.isFunctionDeclaration(part) && part.name) functions.set(`${file}#${part.name.text}`, part);
    if (!ts.isVariableStatement(part)) continue;
    for (const { name, initializer } of part.declarationList.declarations) {
      // `memo(function Card() { … })` is drawn, too.
      const isMemo = initializer && ts.isCallExpression(initializer) && nameOf(initializer) === 'memo';
      const made = isMemo ? initializer.arguments[0] : initializer;
      if (made && ts.isFunctionLike(made)) functions.set(`${file}#${name.getText(source)}`, made);
    }
  }
}

function called(file, call) {
  const name = nameOf(call);
  const [path, as] = imported.get(file).get(name) ?? [file.replace(/\.tsx?$/, ''), name];
  return [`${path}.ts#${as}`, `${path}.tsx#${as}`].find((key) => functions.has(key));
}

const isClock = (call) =>
  call.expression.getText() === 'clock.now' ||
  (call.expression.getText() === 'Date' && !call.arguments?.length);

const known = new Map();

/** Whether a call asks the clock. Whoever is handed the time does not. */
function asks(file, call) {
  if (isClock(call)) return true;
  const key = called(file, call);
  if (!key) return false;
  const [home] = key.split('#');
  const late = functions.get(key).parameters.slice(call.arguments?.length ?? 0);
  if (late.some(({ initializer }) => initializer && askedIn(home, initializer))) return true;
  if (!known.has(key)) {
    known.set(key, false);
    known.set(key, !!functions.get(key).body && !!askedIn(home, functions.get(key).body));
  }
  return known.get(key);
}
const askedIn = (file, node) => {
  const calls = callsIn(node);
  if (ts.isCallExpression(node)) calls.push(node);
  return calls.find((call) => asks(file, call));
};

let faults = 0;
for (const [key, { body }] of functions) {
  const [file, name] = key.split('#');
  const isDrawn = /^use[A-Z]/.test(name) || (/^[A-Z]/.test(name) && file.endsWith('x'));
  if (!isDrawn || !body || /data\/use(Now|Today)\.ts$/.test(file)) continue;
  for (const call of callsIn(body)) {
    if (/^use[A-Z]/.test(nameOf(call)) || !asks(file, call)) continue;
    const { line } = call.getSourceFile().getLineAndCharacterOfPosition(call.getStart());
    faults += 1;
    console.error(
      `${file}:${line + 1}: ${name} asks the clock while it is drawn (${call.getText().slice(0, 60)})`,
    );
  }
}
process.exit(faults ? 1 : 0);
