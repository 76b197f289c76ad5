import type { App } from '../app.ts';
import { EventEmitter } from './emitter.ts';

export type Push = { title?: string; data: Record<string, string> };

export class Notifications {
  /** False if the package was built without the push service's configuration. */
  isSetUp = true;
  isAllowed = true;
  /** How often the app has asked for the permission. */
  timesAsked = 0;
  /** The sounds of the notification channels that the app has created, by channel id. */
  readonly sounds = new Map<string, string | undefined>();
  /** The notification, or the link, that opened the app. */
  opener?: Push;
  link?: string;
  /** The players that are making a sound, and the texts that were spoken. */
  readonly playing = new Set<object>();
  readonly spoken: string[] = [];
  /** Notifications that are scheduled for later, by the ids that the app gave them. */
  readonly reminders = new Map<string, { content: Push; trigger: { timestamp: number } }>();
  /** Delivers a push while the app is in front. */
  deliver: (push: Push) => void = () => {};
  /** Taps on a notification while the app is running. */
  tap: (push: Push) => void = () => {};
}

/** A push in the format in which the library passes it on. */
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
  notifications.tap = (push) =>
    soon(() => emitter.emit('onDidReceiveNotificationResponse', { notification: notificationOf(push) }));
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
    IntentAndroid: {
      getInitialURL: async () => notifications.link ?? null,
      canOpenURL: async () => true,
      openURL: async () => {},
    },
    ShopVoice: {
      async start() {},
      async say(text: string) {
        notifications.spoken.push(text);
      },
      async hush() {},
    },
  };
}
