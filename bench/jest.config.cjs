/** The same surroundings as the tests, for files that measure instead. */
module.exports = {
  ...require('../jest.config.js'),
  rootDir: '..',
  testMatch: ['<rootDir>/bench/**/*.bench.ts'],
  reporters: [['<rootDir>/bench/quietReporter.cjs', {}]],
};
