import { appendFile, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  AndroidConfig,
  CodeGenerator,
  type ConfigPlugin,
  withAndroidManifest,
  withAndroidStyles,
  withDangerousMod,
  withGradleProperties,
  withMainActivity,
} from 'expo/config-plugins';
import { backOfficeOfPhones, isDemoShop } from './backOfficeOfPhones.cjs';

/**
 * Changes of the phone's settings that the app handles itself. For any other change Android creates a new window,
 * which closes open sheets and loses what was typed into them. `navigation` is on the list because it changes when a
 * Bluetooth scanner connects, which Android takes for a keyboard. The size of the display is left out on purpose,
 * because everything on the screen was calculated with it.
 */
const HANDLED_CHANGES = ['fontScale', 'locale', 'layoutDirection', 'navigation'];

const withStableWindow: ConfigPlugin = (config) =>
  withAndroidManifest(config, (project) => {
    const { modResults: manifest } = project;
    const { $: window } = AndroidConfig.Manifest.getMainActivityOrThrow(manifest);
    window['android:configChanges'] = [window['android:configChanges'], ...HANDLED_CHANGES].join('|');
    // The app is never mirrored: even on a phone set to Urdu its texts are English and Hindi.
    AndroidConfig.Manifest.getMainApplicationOrThrow(manifest).$['android:supportsRtl'] = 'false';
    return project;
  });

/**
 * When Android opens the app again after it had ended it, the window first gets the intent that it was once opened
 * with, maybe the notification of this morning's first order. The notification or link that was tapped now follows
 * at once, while the app is still starting, and Expo would drop it.
 */
const TAKE_LATEST_TAP = `
    if (savedInstanceState != null) setIntent(android.content.Intent())
    // Only called for what the app could not take yet.
    addOnNewIntentListener { tapped ->
      setIntent(tapped)
      window.decorView.postDelayed({ onNewIntent(tapped) }, 100)
    }`;

/** Phones stay upright, however they lie on the counter: held sideways, they would have no room for lists and fields. */
const KEEP_PHONES_UPRIGHT = `
    if (resources.configuration.smallestScreenWidthDp < 600)
      requestedOrientation = android.content.pm.ActivityInfo.SCREEN_ORIENTATION_PORTRAIT`;

/** Adds lines to the beginning of the window's `onCreate`. */
const withFirstLines =
  (tag: string, lines: string): ConfigPlugin =>
  (config) =>
    withMainActivity(config, (project) => {
      project.modResults.contents = CodeGenerator.mergeContents({
        src: project.modResults.contents,
        newSrc: lines.slice(1),
        tag,
        anchor: /super\.onCreate\(null\)/,
        offset: 0,
        comment: '    //',
      }).contents;
      return project;
    });

/** Without this, a phone in dark mode shows a grey strip behind its navigation buttons until the app has started. */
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

/** Allows plain HTTP for the demo shop on this machine, which Android otherwise refuses. */
const withDemoShop: ConfigPlugin = (config) =>
  withAndroidManifest(config, (project) => {
    const { $: app } = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
    if (isDemoShop(backOfficeOfPhones())) app['android:usesCleartextTraffic'] = 'true';
    return project;
  });

const GRADLE = {
  // Leaves out processors that only emulators have.
  reactNativeArchitectures: 'armeabi-v7a,arm64-v8a',
  // Shrinking the code of all libraries needs more memory than usual.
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

/** The changes to the Android project that Expo generates. */
export const androidProject: ConfigPlugin = (config) =>
  [
    withStableWindow,
    withFirstLines('latest-tap', TAKE_LATEST_TAP),
    withFirstLines('upright-phones', KEEP_PHONES_UPRIGHT),
    withLightButtons,
    withDemoShop,
    withGradle,
    withKeptClasses,
  ].reduce((project, change) => change(project), config);
