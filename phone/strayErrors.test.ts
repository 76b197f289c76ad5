import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const here = phone({ staffId: 3 });

test('an error that nothing has caught is reported, and the app goes on', async () => {
  const { global, errors } = here.app;
  global.setTimeout(() => {
    throw new global.Error('from a timer');
  }, 10);
  await here.pass(100);
  global.rejections.onUnhandled(1, new global.Error('from a promise'));
  const told = errors.splice(0).join('\n');
  assert.match(told, /from a timer/);
  assert.match(told, /from a promise/);
  assert.doesNotMatch(told, /The app closed/);
  await here.press(/^Orders/);
  await here.isOn(/^Orders/);
});
