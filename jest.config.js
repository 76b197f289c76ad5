// Not India, so that tests fail if the shop's times are read or written in the phone's own time zone.
process.env.TZ = 'America/New_York';
// One for all test files of this run. It decides about random values, and about the form of the back office's answers.
process.env.SEED ??= String(Date.now() % 10_000);

const preset = require('jest-expo/android/jest-preset');

const [babelJest, babel] = preset.transform['\\.[jt]sx?$'];
/** Compiles the app's code with React Compiler, so that components re-render just as on a phone. */
const asOnPhone = { ...babel, caller: { ...babel.caller, supportsReactCompiler: true } };

/** @type {import('jest').Config} */
module.exports = {
  ...preset,
  // Runs animations in plain JavaScript.
  resolver: 'react-native-reanimated/jest/resolver.js',
  transformIgnorePatterns: preset.transformIgnorePatterns.map((pattern) =>
    pattern.replace('(?!', '(?!eventsource-parser|'),
  ),
  transform: { '^(?!.*/node_modules/).*/src/.+\\.tsx?$': [babelJest, asOnPhone], ...preset.transform },
  testEnvironment: '<rootDir>/tests/environment.js',
  testMatch: ['<rootDir>/src/**/*.test.{ts,tsx}', '<rootDir>/backoffice/**/*.test.ts'],
  moduleNameMapper: {
    // Replaces phone services by their versions for the browser.
    '^(\\.{1,2}/(?:.*/)?platform/[A-Za-z]+)$': ['$1.web', '$1'],
    ...preset.moduleNameMapper,
  },
  setupFilesAfterEnv: ['<rootDir>/tests/setup.ts'],
  // Restarts a worker that needs more memory than this. Otherwise the workers would fill the machine's memory.
  workerIdleMemoryLimit: '1.5GB',
  // So long that only a test that hangs reaches it, even on a busy machine.
  testTimeout: 120_000,
  // Before a worker ends, it frees the memory of all its test files. On a busy machine that takes longer than
  // the half second that jest would wait.
  workerGracefulExitTimeout: 10_000,
};
