import { spawn } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { moveRiders } from '../backoffice/fleet.ts';
import { loadDemoKey } from '../backoffice/demoKey.ts';
import { printQueuedSlips } from '../backoffice/receiptPrinter.ts';
import { openBackOffice } from '../backoffice/server.ts';
import { DEMO_CODE, DEMO_PIN } from '../backoffice/shop.ts';
import { WITHOUT_SETTINGS } from './exportApp.ts';

/** The wanted port, or the next free one when another program has it. */
async function freePort(wanted: number): Promise<number> {
  const free = await new Promise<boolean>((resolve) => {
    const probe = createServer()
      .once('error', () => resolve(false))
      .once('listening', () => probe.close(() => resolve(true)))
      .listen(wanted, '127.0.0.1');
  });
  return free ? wanted : freePort(wanted + 1);
}

const FOLDER = join(import.meta.dirname, '..', '.expo');
loadDemoKey(join(FOLDER, 'demo-tokens.key'));
const office = await openBackOffice({ port: await freePort(4180) });
// Settings for building an Android package that uses this demo shop. They replace the developer's own ones.
const settings = Object.entries({ ...office.settings, EXPO_NO_DOTENV: '1', EXPO_OFFLINE: '1' });
writeFileSync(join(FOLDER, 'demo.env'), settings.map(([name, value]) => `${name}=${value}\n`).join(''));
office.shop.hours = { opens: 9, closes: 22 };
setInterval(() => moveRiders(office.shop), 1000);
setInterval(() => void printQueuedSlips(office.shop), 500);
const port = await freePort(Number(process.env.PORT) || 8081);
const address = `http://localhost:${port}`;

console.log(`Demo back office: ${office.url}\nBuilding the app for the browser …`);
const app = spawn('expo', ['start', '--web', '--localhost', '--port', String(port)], {
  stdio: ['ignore', 'ignore', 'inherit'],
  shell: process.platform === 'win32',
  env: { ...WITHOUT_SETTINGS, CI: '1', BROWSER: 'none', ...office.settings },
});
app.on('exit', (code) => process.exit(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => app.kill(signal));

async function read(path: string): Promise<string> {
  const reply = await fetch(new URL(path, address));
  if (!reply.ok) throw new Error(`${path}: ${reply.status}`);
  return reply.text();
}

/** The pages that people see first after they have signed in. */
const FIRST_PAGES = /\/(DashboardScreen|POSScreen|OrdersPage)\.bundle/;

/**
 * Builds a script and returns the URLs of the scripts that it loads later. Errors in it are ignored here, because
 * the browser shows them.
 */
const laterScriptsOf = (script: string): Promise<string[]> =>
  read(script).then(
    (text) => Array.from(text.matchAll(/"(\/src\/[^"]+\.bundle\?[^"]+)"/g), ([, later]) => later!),
    () => [],
  );

/** Builds the app and its first pages in advance, so that the first visit does not have to wait for them. */
async function buildFirstPages(): Promise<void> {
  const [, app] = /<script src="([^"]+)"/.exec(await read('/'))!;
  const afterSignIn = await laterScriptsOf(app!);
  const pages = (await Promise.all(afterSignIn.map(laterScriptsOf))).flat();
  await Promise.all(pages.filter((page) => FIRST_PAGES.test(page)).map(laterScriptsOf));
}
const isBuilt = (): Promise<boolean> =>
  buildFirstPages().then(
    () => true,
    () => false,
  );
while (!(await isBuilt())) await wait(500);

console.log(`
The app:  ${address}

Sign in as
${office.shop.staff.map(({ name, role, mobile }) => `  ${mobile}  ${name}, ${role.replace('_', ' ')}`).join('\n')}
with the code ${DEMO_CODE} or the PIN ${DEMO_PIN}.

To place an order on the website, which rings on one phone after another, as "Order Alerts" has it; from
22:00 to 9:00 in India only in the morning, unless the shop is switched to "Open":
  curl -X POST ${office.url}/demo/orders

To have a customer write to the shop, and the visitor on its website go on:
  curl -X POST ${office.url}/demo/messages
  curl -X POST ${office.url}/demo/messages -d '{"from":"919822039595","text":"Namaste"}'
  curl -X POST ${office.url}/demo/visits

To see the app without a connection, or with a slow one:
  curl -X POST ${office.url}/demo/faults -d '{"kind":"drop"}'              nobody answers
  curl -X POST ${office.url}/demo/faults -d '{"kind":"delay","ms":4000}'   every answer takes 4 s
  curl -X DELETE ${office.url}/demo/faults                                 all is well again
`);
