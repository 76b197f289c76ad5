import type { App } from '../app.ts';
import { EventEmitter } from './emitter.ts';

export type Push = { title?: string; data: Record<string, string> };

/** The phone's notifications and its push service. */
export class Notifications {
  /** Off: the package was built without the service's configuration. */
  isSetUp = true;
  isAllowed = true;
  /** How often the person was asked. */
  timesAsked = 0;
  /** The channels that the app has made, with their sounds. */
  readonly sounds = new Map<string, string | undefined>();
  /** The notification whose tap has opened the app, or the link. */
  opener?: Push;
  link?: string;
  /** Players that sound now, and what was said aloud. */
  readonly playing = new Set<object>();
  readonly spoken: string[] = [];
  /** What the phone tells at its time, by the names that the app gave. */
  readonly reminders = new Map<string, { content: Push; trigger: { timestamp: number } }>();
  /** Brings a push to the app in front. */
  deliver: (push: Push) => void = () => {};
}

/** A push in the shape in which the library hands it on. */
const notificationOf = ({ title, data }: Push) => ({
  date: 1,
  request: {
    identifier: JSON.stringify(data),
    trigger: { type: 'push' },
    content: { title: title ?? null, data },
  },
});

export function notificationModules({ device: { notifications }, soon, error }: App) {
  const emitter = new EventEmitter();
  notifications.deliver = (push) =>
    soon(() => emitter.emit('onDidReceiveNotification', notificationOf(push)));
  const permission = () => ({ granted: notifications.isAllowed, canAskAgain: true });
  return {
    ExpoNotificationPermissionsModule: {
      getPermissionsAsync: async () => permission(),
      requestPermissionsAsync: async () => {
        notifications.timesAsked++;
        return permission();
      },
    },
    ExpoNotificationChannelManager: {
      setNotificationChannelAsync: async (id: string, { sound }: { sound?: string }) => {
        notifications.sounds.set(id, sound);
      },
    },
    ExpoNotificationScheduler: {
      getAllScheduledNotificationsAsync: async () =>
        [...notifications.reminders].map(([identifier, { content }]) => ({ identifier, content })),
      async scheduleNotificationAsync(id: string, content: Push, trigger: { timestamp: number }) {
        notifications.reminders.set(id, { content, trigger });
        return id;
      },
      cancelScheduledNotificationAsync: async (id: string) => void notifications.reminders.delete(id),
    },
    ExpoPushTokenManager: {
      addListener: () => ({ remove() {} }),
      async getDevicePushTokenAsync() {
        if (!notifications.isSetUp) throw error('Default FirebaseApp is not initialized in this process');
        return 'PHONE_TOKEN';
      },
    },
    ExpoNotificationsEmitter: Object.assign(emitter, {
      getLastNotificationResponse: () =>
        notifications.opener && { notification: notificationOf(notifications.opener) },
    }),
    PermissionsModule: {
      checkPermissions: async () => ({
        areNotificationsEnabled: notifications.isAllowed,
        ringsWhenSilenced: true,
      }),
    },
    IntentAndroid: { getInitialURL: async () => notifications.link ?? null },
    ShopVoice: {
      async start() {},
      async say(text: string) {
        notifications.spoken.push(text);
      },
      async hush() {},
    },
  };
}
