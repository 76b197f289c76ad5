import { appendFile, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  AndroidConfig,
  type ConfigPlugin,
  withAndroidManifest,
  withDangerousMod,
  withGradleProperties,
} from 'expo/config-plugins';

/**
 * For all other changes Android makes the window anew: open sheets go, and what was typed into them. A Bluetooth
 * scanner that types counts as a keyboard and as a way to navigate. Not the size of the display, which
 * everything drawn so far has been reckoned with.
 */
const TAKEN_AS_THEY_COME = ['fontScale', 'locale', 'layoutDirection', 'navigation'];

const withLastingWindow: ConfigPlugin = (config) =>
  withAndroidManifest(config, (project) => {
    const { modResults: manifest } = project;
    const { $: window } = AndroidConfig.Manifest.getMainActivityOrThrow(manifest);
    window['android:configChanges'] = [window['android:configChanges'], ...TAKEN_AS_THEY_COME].join('|');
    // On a phone set to Urdu the app still speaks English and Hindi, which run to the right.
    AndroidConfig.Manifest.getMainApplicationOrThrow(manifest).$['android:supportsRtl'] = 'false';
    return project;
  });

/** Processors that only emulators have are left out of the package. */
const withPhonesOnly: ConfigPlugin = (config) =>
  withGradleProperties(config, (project) => {
    const property = {
      type: 'property',
      key: 'reactNativeArchitectures',
      value: 'armeabi-v7a,arm64-v8a',
    } as const;
    project.modResults = [
      ...project.modResults.filter((one) => one.type !== 'property' || one.key !== property.key),
      property,
    ];
    return project;
  });

const withKeptClasses: ConfigPlugin = (config) =>
  withDangerousMod(config, [
    'android',
    async (project) => {
      const { platformProjectRoot } = project.modRequest;
      const rules = await readFile(join(import.meta.dirname, 'keep.pro'), 'utf8');
      await appendFile(join(platformProjectRoot, 'app', 'proguard-rules.pro'), `\n${rules}`);
      return project;
    },
  ]);

/** What the app wants otherwise in its Android project than it is usually written. */
export const androidProject: ConfigPlugin = (config) =>
  [withLastingWindow, withPhonesOnly, withKeptClasses].reduce((project, change) => change(project), config);
