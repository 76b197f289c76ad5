// Away from India, so that a business time read or written by the phone's own clock is found out.
process.env.TZ = 'America/New_York';

const preset = require('jest-expo/android/jest-preset');

const [babelJest, babel] = preset.transform['\\.[jt]sx?$'];
/** The app's own code is compiled as for a phone: what redraws there redraws here, and nothing else. */
const asOnPhone = { ...babel, caller: { ...babel.caller, supportsReactCompiler: true } };

/** @type {import('jest').Config} */
module.exports = {
  ...preset,
  // Animations run on their plain JavaScript side.
  resolver: 'react-native-reanimated/jest/resolver.js',
  transformIgnorePatterns: preset.transformIgnorePatterns.map((pattern) =>
    pattern.replace('(?!', '(?!eventsource-parser|'),
  ),
  transform: { '^(?!.*/node_modules/).*/src/.+\\.tsx?$': [babelJest, asOnPhone], ...preset.transform },
  testEnvironment: '<rootDir>/tests/environment.js',
  testMatch: ['<rootDir>/src/**/*.test.{ts,tsx}', '<rootDir>/backoffice/**/*.test.ts'],
  moduleNameMapper: {
    // Phone services answer with the same stand-ins as in the browser.
    '^(\\.{1,2}/(?:.*/)?platform/[A-Za-z]+)$': ['$1.web', '$1'],
    ...preset.moduleNameMapper,
  },
  setupFilesAfterEnv: ['<rootDir>/tests/setup.ts'],
  // One that has grown beyond this begins anew: together they would fill the machine's memory.
  workerIdleMemoryLimit: '1.5GB',
  // Only what hangs runs into this, also on a cold and busy machine.
  testTimeout: 120_000,
  // Before it ends, a worker gives back the memory of all its test files. That takes a busy machine
  // longer than the half second that jest would wait.
  workerGracefulExitTimeout: 10_000,
};
