import { appendFile, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  AndroidConfig,
  type ConfigPlugin,
  withAndroidManifest,
  withAndroidStyles,
  withDangerousMod,
  withGradleProperties,
} from 'expo/config-plugins';
import { backOfficeOfPhones, isDemoShop } from './backOfficeOfPhones.cjs';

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

/** A phone that is set to a dark look puts a grey strip behind its three buttons before it hears that the app is light. */
const withLightButtons: ConfigPlugin = (config) =>
  withAndroidStyles(config, (project) => {
    const look = {
      'android:enforceNavigationBarContrast': 'false',
      'android:windowLightNavigationBar': 'true',
    };
    for (const [name, value] of Object.entries(look))
      project.modResults = AndroidConfig.Styles.assignStylesValue(project.modResults, {
        add: true,
        parent: AndroidConfig.Styles.getAppThemeGroup(),
        name,
        value,
      });
    return project;
  });

/** The demo shop on this machine speaks plain http, which a package for phones refuses. */
const withDemoShop: ConfigPlugin = (config) =>
  withAndroidManifest(config, (project) => {
    const { $: app } = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
    if (isDemoShop(backOfficeOfPhones())) app['android:usesCleartextTraffic'] = 'true';
    return project;
  });

const GRADLE = {
  // Processors that only emulators have are left out of the package.
  reactNativeArchitectures: 'armeabi-v7a,arm64-v8a',
  // Shrinking the code of all libraries at once takes more than a project usually gets.
  'org.gradle.jvmargs': '-Xmx4096m -XX:MaxMetaspaceSize=1024m',
};

const withGradle: ConfigPlugin = (config) =>
  withGradleProperties(config, (project) => {
    project.modResults = [
      ...project.modResults.filter((one) => one.type !== 'property' || !(one.key in GRADLE)),
      ...Object.entries(GRADLE).map(([key, value]) => ({ type: 'property', key, value }) as const),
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
  [withLastingWindow, withLightButtons, withDemoShop, withGradle, withKeptClasses].reduce(
    (project, change) => change(project),
    config,
  );
