import type * as Library from 'expo-notifications';
import { keyValue } from './keyValue';
import { hasNativeModule, nativeLibrary, withNativeTimeout } from './nativeLibrary';

const Notifications = nativeLibrary<typeof Library>(['ExpoNotificationsEmitter'], () =>
  require('expo-notifications'),
);

/** A notification with the data of its push. */
export type PushNotice = { id: string; title: string | null; data: Record<string, unknown> };

/**
 * A notification channel of Android: how one kind of notification rings and looks. Only the user can change it
 * later, in the phone's settings.
 */
export type Channel = {
  id: string;
  name: string;
  /** Rings as loudly as the phone allows, even with "Do Not Disturb" on, and is shown on the lock screen. */
  isUrgent?: boolean;
  /** Pauses and vibrations in turn, in milliseconds. */
  vibration: number[];
  /** Name of a sound file in the package; the phone's own sound unless given. */
  sound?: string;
  light?: string;
};

const noticeOf = ({ date, request: { identifier, content } }: Library.Notification): PushNotice => ({
  // With the date, because a new notification may have the same identifier as the one that it replaces.
  id: `${identifier} ${date}`,
  title: content.title,
  data: content.data ?? {},
});

const LAST_TAP = 'kvr_last_tap';
let lastTap = '';

/**
 * Whether a tap has not been reported yet. The phone reports the last one again when it restores an app that it
 * had killed.
 */
async function isNewTap({ id }: PushNotice): Promise<boolean> {
  if (id === lastTap) return false;
  lastTap = id;
  const told = await keyValue.get(LAST_TAP).catch(() => null);
  await keyValue.set(LAST_TAP, id).catch(() => {});
  return id !== told;
}

/** Time-out for questions to the user, and for requests to the push service. */
const ASK_TIMEOUT_MS = 60_000;
/** Time-out for what the phone itself knows. */
const READ_TIMEOUT_MS = 5000;

export type PushListener = {
  /**
   * Whether the user is already looking at what the notification is about. It is then neither shown nor heard.
   */
  isSeen(notice: PushNotice): boolean;
  /** Called for a notification that arrives while the app is in the foreground. */
  onReceived(notice: PushNotice): void;
  onTapped(notice: PushNotice): void;
  /** Called for the tap that opened the app, or that came while nothing was listening. */
  onStartingTap(notice: PushNotice): void;
};

export const pushes = {
  /**
   * Whether the app may show notifications. With `asks` the phone may ask the user, which takes the app to the
   * background and back.
   */
  async areAllowed(asks: boolean): Promise<boolean> {
    const { granted } = await withNativeTimeout(ASK_TIMEOUT_MS, Notifications.getPermissionsAsync());
    if (granted || !asks) return granted;
    return (await withNativeTimeout(ASK_TIMEOUT_MS, Notifications.requestPermissionsAsync())).granted;
  },

  async setChannel({ id, name, isUrgent, vibration, sound, light }: Channel): Promise<void> {
    await Notifications.setNotificationChannelAsync(id, {
      name,
      importance: Notifications.AndroidImportance[isUrgent ? 'MAX' : 'HIGH'],
      vibrationPattern: vibration,
      enableVibrate: true,
      ...(sound && { sound }),
      ...(light && { lightColor: light, enableLights: true }),
      ...(isUrgent && {
        bypassDnd: true,
        lockscreenVisibility: Notifications.AndroidNotificationVisibility.PUBLIC,
      }),
    });
  },

  /**
   * The token with which the back office reaches this phone: the phone's own or, if it has none, one of Expo's push
   * service for this project. Fails if the app's package supports neither.
   */
  async token(projectId: string): Promise<string> {
    try {
      return String((await withNativeTimeout(ASK_TIMEOUT_MS, Notifications.getDevicePushTokenAsync())).data);
    } catch (error) {
      if (!projectId) throw error;
      const { data } = await withNativeTimeout(
        ASK_TIMEOUT_MS,
        Notifications.getExpoPushTokenAsync({ projectId }),
      );
      // Otherwise this user's pushes would still reach the phone after somebody else has signed in.
      await Notifications.setAutoServerRegistrationEnabledAsync(false);
      return data;
    }
  },

  /** Gives up the token: this phone gets no pushes until it asks for a new one. */
  forgetToken: async (): Promise<void> =>
    withNativeTimeout(ASK_TIMEOUT_MS, Notifications.unregisterForNotificationsAsync()),

  /**
   * Reports notifications and taps, and shows notifications even while the app is in the foreground. Both end
   * when the returned function is called.
   */
  listen({ isSeen, onReceived, onTapped, onStartingTap }: PushListener): () => void {
    if (!hasNativeModule('ExpoNotificationsEmitter')) return () => {};
    const tellOnce = (hear: (notice: PushNotice) => void, notification: Library.Notification): void => {
      const notice = noticeOf(notification);
      void isNewTap(notice).then((isSo) => isSo && hear(notice));
    };
    Notifications.setNotificationHandler({
      async handleNotification(notification) {
        const isNews = !isSeen(noticeOf(notification));
        return {
          shouldShowBanner: isNews,
          shouldShowList: isNews,
          shouldPlaySound: isNews,
          shouldSetBadge: isNews,
        };
      },
    });
    const last = Notifications.getLastNotificationResponse();
    if (last) tellOnce(onStartingTap, last.notification);
    const subscriptions = [
      Notifications.addNotificationReceivedListener((notification) => onReceived(noticeOf(notification))),
      Notifications.addNotificationResponseReceivedListener(({ notification }) =>
        tellOnce(onTapped, notification),
      ),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      Notifications.setNotificationHandler(null);
    };
  },

  /** Shows a notification at a given time, even if the app is not running then. */
  async schedule(
    channel: string,
    at: Date,
    notice: { title: string; body: string; data: PushNotice['data'] },
  ) {
    await Notifications.scheduleNotificationAsync({
      content: { ...notice, priority: Notifications.AndroidNotificationPriority.MAX },
      trigger: {
        type: Notifications.SchedulableTriggerInputTypes.DATE,
        date: at,
        channelId: channel,
        // Some manufacturers delay all other alarms by minutes.
        delivery: 'alarmClock',
      },
    });
  },

  async scheduled(): Promise<Pick<PushNotice, 'id' | 'data'>[]> {
    const all = await withNativeTimeout(READ_TIMEOUT_MS, Notifications.getAllScheduledNotificationsAsync());
    return all.map(({ identifier, content }) => ({ id: identifier, data: content.data ?? {} }));
  },

  cancel: async (id: string): Promise<void> => Notifications.cancelScheduledNotificationAsync(id),
};
