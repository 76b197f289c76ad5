import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

/** The screen stays on as long as at least one named hold is taken. */
export const keepAwake = {
  hold: (name: string): void => {
    activateKeepAwakeAsync(name).catch(() => {});
  },
  release: (name: string): void => {
    deactivateKeepAwake(name).catch(() => {});
  },
};
