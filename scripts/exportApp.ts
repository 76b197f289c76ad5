import { spawnSync } from 'node:child_process';
import { join } from 'node:path';

const ROOT = join(import.meta.dirname, '..');

/**
 * The environment without the developer's own settings, including those in `.env.local`. They may lead to a real
 * shop, which would then send sign-in codes to the numbers of the demo shop's people.
 */
export const WITHOUT_SETTINGS = {
  ...(Object.fromEntries(
    Object.entries(process.env).filter(([name]) => !name.startsWith('EXPO_PUBLIC_')),
  ) as NodeJS.ProcessEnv),
  EXPO_NO_DOTENV: '1',
  EXPO_OFFLINE: '1',
  EXPO_NO_TELEMETRY: '1',
};

type Build = { platform: 'web' | 'android'; into: string; options?: string[]; settings?: object };

/** Builds the app's JavaScript for the demo shop, with these settings and no others. */
export function exportApp({ platform, into, options = [], settings }: Build): void {
  const { status, stdout, stderr } = spawnSync(
    'expo',
    ['export', '--platform', platform, ...options, '--output-dir', into],
    {
      cwd: ROOT,
      encoding: 'utf8',
      shell: process.platform === 'win32',
      env: { ...WITHOUT_SETTINGS, ...settings },
    },
  );
  if (status !== 0) throw new Error(`The app does not build:\n${stdout}\n${stderr}`);
}

if (import.meta.main) exportApp({ platform: 'web', into: join(ROOT, 'dist', 'web') });
