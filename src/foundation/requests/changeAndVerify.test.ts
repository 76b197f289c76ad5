import { changeAndVerify } from './changeAndVerify';
import { NoAnswerError, RefusedError, UnreadableError } from './failures';

const silence = new NoAnswerError();
const fails = (error: Error) => jest.fn(() => Promise.reject(error));

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

/** Loses a change's answer and returns how it ends if the following checks return `looks` in this order. */
async function ended(looks: (boolean | Error)[], onSilence?: () => void): Promise<unknown> {
  const look = jest.fn(async () => {
    const seen = looks.shift()!;
    if (seen instanceof Error) throw seen;
    return seen;
  });
  const end = changeAndVerify(fails(silence), look, onSilence).then(
    () => 'done',
    (error: unknown) => error,
  );
  await jest.runAllTimersAsync();
  return end;
}

test.each([
  ['done', [silence, new UnreadableError('', 502), silence, true], 'done'],
  ['not done', [silence, false], silence],
  ['not to be seen by this person', [silence, new RefusedError('No right.', 403), true], silence],
])('without an answer it checks until the change is known to be %s', async (_, looks, end) => {
  const onSilence = jest.fn();
  expect(await ended(looks, onSilence)).toBe(end);
  expect(onSilence).toHaveBeenCalledTimes(1);
});

test('stops checking after some seconds without an answer, and never checks after a refusal', async () => {
  const startedAt = Date.now();
  expect(await ended(Array.from({ length: 99 }, () => silence))).toBe(silence);
  expect(Date.now() - startedAt).toBeLessThan(30_000);
  const look = jest.fn();
  await expect(changeAndVerify(fails(new RefusedError('Too little.')), look)).rejects.toThrow('Too little.');
  expect(look).not.toHaveBeenCalled();
});
