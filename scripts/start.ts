import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { ride } from '../backoffice/fleet.ts';
import { printWaiting } from '../backoffice/receiptPrinter.ts';
import { openBackOffice } from '../backoffice/server.ts';
import { DEMO_CODE, DEMO_PIN } from '../backoffice/shop.ts';
import { keepKeyIn } from '../backoffice/tokens.ts';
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

keepKeyIn(join(import.meta.dirname, '..', '.expo', 'demo-tokens.key'));
const office = await openBackOffice({ port: await freePort(4180) });
office.shop.hours = { opens: 9, closes: 22 };
setInterval(() => ride(office.shop), 1000);
setInterval(() => void printWaiting(office.shop), 500);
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

/** Fetching a script builds it, so that the first visit waits for neither the app nor one of its pages. */
async function build(): Promise<void> {
  const [, app] = /<script src="([^"]+)"/.exec(await read('/'))!;
  const pages = (await read(app!)).matchAll(/"(\/src\/[^"]+\.bundle\?[^"]+)"/g);
  // One with a mistake in it says so when it is opened.
  await Promise.allSettled([...pages].map(([, page]) => read(page!)));
}
const isBuilt = (): Promise<boolean> =>
  build().then(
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
