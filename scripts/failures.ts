import { Readable } from 'node:stream';
import { spec, type TestEvent } from 'node:test/reporters';

// For all test files, which start after this.
process.env.SEED ??= String(Date.now() % 10_000);

/** A test reporter that prints failures in full, and only the number of the other tests. */
export default async function* (events: AsyncIterable<TestEvent>): AsyncGenerator<string> {
  let hasFailed = false;
  async function* withoutPasses(): AsyncGenerator<TestEvent> {
    for await (const event of events) {
      if (event.type === 'test:fail') hasFailed = true;
      if (event.type !== 'test:start' && event.type !== 'test:pass') yield event;
    }
  }
  yield* Readable.from(withoutPasses()).compose(new spec()) as AsyncIterable<string>;
  // Only imported now, because it reads the seed.
  if (hasFailed) yield `\n${(await import('../backoffice/answerForms.ts')).howToRepeat}\n`;
}
