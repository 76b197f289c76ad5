import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type ExpoConfig, getConfig } from 'expo/config';
import { RECEIPT_PRINTER } from '../backoffice/receiptPrinter.ts';
import { FLEET_CREDENTIAL, PRINT_QUEUE_SECRET } from '../backoffice/routes/realtime.ts';
import { exportApp } from '../scripts/exportApp.ts';

const ROOT = join(import.meta.dirname, '..');
const OUTPUT = join(ROOT, 'dist', 'phone');

/** The back office's URL in this build. Each phone redirects its requests to a back office of its own. */
export const BACK_OFFICE = 'https://back-office.test';

/** A placeholder for the key of the print packs. Each run of the demo back office makes its own key. */
export const PACK_KEY = '0'.repeat(64);

/** What the Android package contains besides the script. */
export type Package = {
  /** The app's configuration, as the build writes it into the package. */
  config: ExpoConfig;
  /** The native modules and views of React Native itself. */
  system: string[];
  /** The names in the native code of the installed libraries, each with the package that it is from. */
  libraries: Record<string, string>;
};

export const readPackage = (): Package =>
  JSON.parse(readFileSync(join(OUTPUT, 'contents.json'), 'utf8')) as Package;

export function scriptFile(): string {
  const [file] = globSync('_expo/static/js/android/*.js', { cwd: OUTPUT });
  if (!file) throw new Error('Build the script first: npm run build:phone');
  return join(OUTPUT, file);
}

/** All words in these files that could name a native module or view. */
function namesIn(files: string, name: RegExp): { name: string; file: string }[] {
  return globSync(files, { cwd: ROOT }).flatMap((file) => {
    const names = new Set(readFileSync(join(ROOT, file), 'utf8').match(name));
    return [...names].map((name) => ({ name, file }));
  });
}

function readNativeSide(): Pick<Package, 'system' | 'libraries'> {
  const system = namesIn('node_modules/react-native/{src,Libraries}/**/*.js', /(?<=')[A-Z]\w+(?=')/g);
  const libraries = namesIn('{node_modules/{*,@*/*},modules/*}/android/**/*.{kt,java}', /\b[A-Z]\w+/g);
  const libraryOf = (file: string): string => /^\w+[\\/](.+?)[\\/]android[\\/]/.exec(file)![1]!;
  return {
    system: [...new Set(system.map(({ name }) => name))],
    libraries: Object.fromEntries(libraries.map(({ name, file }) => [name, libraryOf(file)])),
  };
}

const SETTINGS = {
  EXPO_PUBLIC_BACK_OFFICE_URL: BACK_OFFICE,
  EXPO_PUBLIC_PRINT_PACK_KEY: PACK_KEY,
  EXPO_PUBLIC_PRINT_QUEUE_SECRET: PRINT_QUEUE_SECRET,
  EXPO_PUBLIC_RECEIPT_PRINTER: RECEIPT_PRINTER,
  EXPO_PUBLIC_FLEET_CREDENTIAL: FLEET_CREDENTIAL,
};

if (import.meta.main) {
  exportApp({
    platform: 'android',
    into: OUTPUT,
    options: ['--no-bytecode', '--no-minify'],
    settings: SETTINGS,
  });
  const { exp: config } = getConfig(ROOT, { isPublicConfig: true });
  const content: Package = { config, ...readNativeSide() };
  writeFileSync(join(OUTPUT, 'contents.json'), JSON.stringify(content));
}
