import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const here = phone({ staffId: 1 });
const NEW = 7200;

/** Lets time pass while each answer takes 50 ms, and returns how many requests were made. */
async function asked(seconds: number): Promise<number> {
  const before = here.office.requests.length;
  for (let tick = 0; tick < 20 * seconds; tick++) {
    await here.app.clock.tickAsync(50);
    await here.line.waitForAnswers();
  }
  return here.office.requests.length - before;
}

const openOrder = async (): Promise<void> => {
  await here.press(/^Orders/);
  await here.press(new RegExp(`#${NEW}`));
};

const TROUBLE: Record<string, () => Promise<unknown>> = {
  async 'answers break off under an open order, and somebody takes a step'() {
    await openOrder();
    here.line.state = 'torn';
    await here.press(/^Accept/);
  },
  async 'a limiter turns the open order away'() {
    await openOrder();
    here.office.faults.add({ on: `/orders/${NEW}`, kind: 'status', status: 503 });
  },
  async 'a limiter turns away what the kitchen waits for, after half a minute without a line'() {
    here.line.state = 'cut';
    await here.pass(40_000);
    here.line.state = 'up';
    here.office.faults.add({ on: 'kq_get_factory_batches', kind: 'status', status: 503 });
  },
  async 'everything is turned away'() {
    await openOrder();
    here.office.faults.add({ kind: 'status', status: 503 });
  },
};

for (const [what, begin] of Object.entries(TROUBLE))
  test(`a back office in trouble gets few requests: ${what}`, { timeout: 60_000 }, async () => {
    await begin();
    const inHalfAMinute = await asked(30);
    assert.ok(inHalfAMinute < 30, `${inHalfAMinute} requests in half a minute`);
  });
