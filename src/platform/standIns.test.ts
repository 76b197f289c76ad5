import { readdirSync } from 'node:fs';

test('each browser stand-in ends like its phone service, or the bundler takes the phone’s for the browser too', () => {
  const files = readdirSync(__dirname);
  const lost = files.filter((file) => file.includes('.web.') && !files.includes(file.replace('.web.', '.')));
  expect(lost).toEqual([]);
});
