import { readdirSync } from 'node:fs';

test('each .web file has the extension of its phone file, or the bundler would use the phone file in browsers, too', () => {
  const files = readdirSync(__dirname);
  const lost = files.filter((file) => file.includes('.web.') && !files.includes(file.replace('.web.', '.')));
  expect(lost).toEqual([]);
});
