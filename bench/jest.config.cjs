/** The configuration of the tests, for benchmarks. */
module.exports = {
  ...require('../jest.config.js'),
  rootDir: '..',
  testMatch: ['<rootDir>/bench/**/*.bench.ts'],
  reporters: [['<rootDir>/bench/quietReporter.cjs', {}]],
};
