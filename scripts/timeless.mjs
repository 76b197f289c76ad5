// Reports the components and hooks that read the clock while they render. React Compiler keeps the first result,
// so that "Today" would be yesterday on a page that was left open. They have to use `useNow` and `useToday`.
import { globSync, readFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';
import ts from 'typescript';

/** Methods that call their callback immediately. */
const AT_ONCE = /^(map|flatMap|filter|find|findIndex|findLast|some|every|reduce|forEach|sort|from)$/;

/** The functions of the app by "file#name". */
const functions = new Map();
/** The imports of each file: the local name, with the file and the name that it comes from. */
const imported = new Map();

const nameOf = (call) => (ts.isIdentifier(call.expression) ? call.expression.text : '');

/** The calls that run when a function is called, without those in callbacks for later. */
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
      // `memo(function Card() { … })` is a component, too.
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

/** Whether a call reads the clock. It does not if the time is passed to it. */
function readsClock(file, call) {
  if (isClock(call)) return true;
  const key = called(file, call);
  if (!key) return false;
  const [home] = key.split('#');
  const late = functions.get(key).parameters.slice(call.arguments?.length ?? 0);
  if (late.some(({ initializer }) => initializer && clockCallIn(home, initializer))) return true;
  if (!known.has(key)) {
    known.set(key, false);
    known.set(key, !!functions.get(key).body && !!clockCallIn(home, functions.get(key).body));
  }
  return known.get(key);
}
const clockCallIn = (file, node) => {
  const calls = callsIn(node);
  if (ts.isCallExpression(node)) calls.push(node);
  return calls.find((call) => readsClock(file, call));
};

let faults = 0;
for (const [key, { body }] of functions) {
  const [file, name] = key.split('#');
  const isRendered = /^use[A-Z]/.test(name) || (/^[A-Z]/.test(name) && file.endsWith('x'));
  if (!isRendered || !body || /data\/use(Now|Today)\.ts$/.test(file)) continue;
  for (const call of callsIn(body)) {
    if (/^use[A-Z]/.test(nameOf(call)) || !readsClock(file, call)) continue;
    const { line } = call.getSourceFile().getLineAndCharacterOfPosition(call.getStart());
    faults += 1;
    console.error(
      `${file}:${line + 1}: ${name} asks the clock while it is drawn (${call.getText().slice(0, 60)})`,
    );
  }
}
process.exit(faults ? 1 : 0);
