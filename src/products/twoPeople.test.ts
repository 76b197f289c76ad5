import fc from 'fast-check';
import type * as Outbox from '../foundation/offline/outbox';
import type * as NetStatus from '../foundation/requests/netStatus';
import type * as Token from '../foundation/session/token';
import type * as KeyValue from '../platform/keyValue';
import type { Fault } from '../../backoffice/faults.ts';
import type * as Form from './editor/productForm';
import type * as Client from './productsClient';
import type * as Writes from './productWrites';

type Phone = typeof Outbox & typeof NetStatus & typeof Token & typeof Form & typeof Client & typeof Writes;

/** Starts the app with modules and storage of its own, so that two phones share only the back office. */
function phone(): Phone {
  let app: Phone | undefined;
  jest.isolateModules(() => {
    const disk = new Map<string, string>();
    jest.doMock('../platform/keyValue', () => ({
      keyValue: {
        get: async (key: string) => disk.get(key) ?? null,
        set: async (key: string, value: string) => void disk.set(key, value),
        remove: async (key: string) => void disk.delete(key),
      } satisfies Partial<typeof KeyValue.keyValue>,
    }));
    app = {
      ...require('../foundation/offline/outbox'),
      ...require('../foundation/requests/netStatus'),
      ...require('../foundation/session/token'),
      ...require('./editor/productForm'),
      ...require('./productsClient'),
      ...require('./productWrites'),
    } as Phone;
  });
  return app!;
}

const KATLI = 101;

/** Faults that a step can cause, by index; undefined for none. */
const FAULTS: (Fault | undefined)[] = [
  undefined,
  undefined,
  { kind: 'drop' },
  { kind: 'lose' },
  { kind: 'status', status: 500 },
  { kind: 'text', status: 502 },
];

type Step = { who: 0 | 1; what: 'edit' | 'add' | 'return'; fault: number };

const steps = fc.array(
  fc.record<Step>({
    who: fc.constantFrom(0, 1),
    what: fc.constantFrom('edit', 'edit', 'add', 'return'),
    fault: fc.nat(FAULTS.length - 1),
  }),
  { minLength: 3, maxLength: 12 },
);

/** Requests that are queued during a flush are sent by the next one. */
async function sendAll(app: Phone): Promise<void> {
  for (let round = 0; round < 3; round++) await app.outbox.flush();
}

/**
 * Plays the steps on two phones. Each phone changes its own text field and its own grade, and both add
 * grades and packs.
 */
async function play(story: Step[]): Promise<void> {
  office.reset();
  const phones = [phone(), phone()] as const;
  const said = [
    { rate: '', note: '' },
    { rate: '', note: '' },
  ];
  const added: string[] = [];
  for (const one of phones) await one.keepToken(office.tokenFor(1));
  for (const one of phones) await one.fetchProductDetails(KATLI);
  for (const [nth, { who, what, fault }] of story.entries()) {
    const app = phones[who];
    if (what === 'return') {
      app.netStatus.markOnline();
      await sendAll(app);
      continue;
    }
    const before = app.formOfDetail(await app.fetchProductDetails(KATLI));
    const form = { ...before };
    if (what === 'add') {
      const name = `New ${nth}`;
      added.push(name);
      form.grades = [...before.grades, { ...app.newGradeEntry(name), rate: '500', openingStock: '1' }];
      form.packs = [...before.packs, app.newPackEntry(`${nth + 1}10 gm`, 'Box')];
    } else {
      const entered = { rate: String(2000 + nth), note: `Note ${nth}` };
      said[who] = entered;
      form.grades = before.grades.map((grade) =>
        grade.id === 1001 + who ? { ...grade, rate: entered.rate } : grade,
      );
      if (who) form.info = { ...before.info, origin: entered.note };
      else form.name = entered.note;
    }
    const becomes = FAULTS[fault];
    if (becomes) office.faults.add({ ...becomes, on: '/products', times: 2 });
    await app.saveProductRecord({ before, form });
    office.faults.clear();
    // Send everything before the next step: two saves at the same moment would overwrite each other, because the back
    // office takes whole products.
    if (app.netStatus.isOnline()) await sendAll(app);
  }
  for (const one of phones) {
    one.netStatus.markOnline();
    await sendAll(one);
    expect(await one.outbox.counts()).toEqual({ pending: 0, failed: 0 });
  }
  const { name, grades, packs, book } = office.shop.products.find(({ id }) => id === KATLI)!;
  const rates = grades.map(({ price_per_kg }) => String(price_per_kg));
  expect([rates[0], name]).toEqual([said[0]!.rate || rates[0], said[0]!.note || name]);
  expect([rates[1], book?.details?.origin]).toEqual([
    said[1]!.rate || rates[1],
    said[1]!.note || book?.details?.origin,
  ]);
  expect(
    grades
      .slice(2)
      .map(({ quality_name, stock }) => [quality_name, stock])
      .sort(),
  ).toEqual(added.map((one) => [one, 1]).sort());
  expect(packs.filter(({ label }) => /\d10 gm$/.test(label))).toHaveLength(added.length);
}

test('two people who edit one product over bad connections lose no change and add nothing twice', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await fc.assert(fc.asyncProperty(steps, play), {
    endOnFailure: true,
    numRuns: Number(process.env.RUNS ?? 10),
  });
}, 60_000);
