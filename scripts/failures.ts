import { Readable } from 'node:stream';
import { spec, type TestEvent } from 'node:test/reporters';

async function* withoutPasses(events: AsyncIterable<TestEvent>): AsyncGenerator<TestEvent> {
  for await (const event of events)
    if (event.type !== 'test:start' && event.type !== 'test:pass') yield event;
}

/** A test reporter that prints failures in full, and only the number of the other tests. */
export default async function* (events: AsyncIterable<TestEvent>): AsyncGenerator<string> {
  yield* Readable.from(withoutPasses(events)).compose(new spec()) as AsyncIterable<string>;
}
