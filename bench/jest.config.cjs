const shop = require('../jest.config.js');

/** The same surroundings as the tests, for files that measure instead. */
module.exports = {
  ...shop,
  rootDir: '..',
  testMatch: ['<rootDir>/bench/**/*.bench.ts'],
  reporters: [['<rootDir>/bench/quietReporter.cjs', {}]],
};
