import type * as Library from 'expo-notifications';
import { keyValue } from './keyValue';
import { answerWithin, hasLibrary, nativeLibrary } from './nativeLibrary';

const Notifications = nativeLibrary<typeof Library>(['ExpoNotificationsEmitter'], () =>
  require('expo-notifications'),
);

/** A notification with the data that its sender gave it. */
export type Notice = { id: string; title: string | null; data: Record<string, unknown> };

/** How a kind of notification rings and looks. The person can change it in the phone's settings, the app cannot. */
export type Channel = {
  id: string;
  name: string;
  /** Rings as loud as the phone lets it and is read on a locked screen, also while it is not to be disturbed. */
  isUrgent?: boolean;
  /** Rest and motion in turn, in milliseconds. */
  vibration: number[];
  /** A sound of the package; the phone's own unless given. */
  sound?: string;
  light?: string;
};

const noticeOf = ({ date, request: { identifier, content } }: Library.Notification): Notice => ({
  // Two notifications may share a name: the later one then takes the place of the earlier.
  id: `${identifier} ${date}`,
  title: content.title,
  data: content.data ?? {},
});

const LAST_TAP = 'kvr_last_tap';
let lastTap = '';

/** Whether a tap was not told yet. The phone tells one again when it brings back an app that it had ended. */
async function isNew({ id }: Notice): Promise<boolean> {
  if (id === lastTap) return false;
  lastTap = id;
  const told = await keyValue.get(LAST_TAP).catch(() => null);
  await keyValue.set(LAST_TAP, id).catch(() => {});
  return id !== told;
}

/** For a person who is asked, and for a push service that is asked over the network. */
const PATIENCE_MS = 60_000;
/** For what the phone itself knows. */
const LOOK_MS = 5000;

export type PushListener = {
  /** Somebody is looking at what it tells of: it makes no noise and covers nothing. */
  isSeen(notice: Notice): boolean;
  /** One came while the app is in front. */
  onReceived(notice: Notice): void;
  onTapped(notice: Notice): void;
  /** The tap that opened the app, or that nobody has heard of yet. */
  onStartingTap(notice: Notice): void;
};

export const pushes = {
  /** Whether the app may notify; `asks` lets the phone ask the person, which takes the app from the front and back. */
  async areAllowed(asks: boolean): Promise<boolean> {
    const { granted } = await answerWithin(PATIENCE_MS, Notifications.getPermissionsAsync());
    if (granted || !asks) return granted;
    return (await answerWithin(PATIENCE_MS, Notifications.requestPermissionsAsync())).granted;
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
   * Where the back office reaches this phone: by its own token, or else by one of the relay service for this project.
   * Fails where the package knows of neither.
   */
  async token(projectId: string): Promise<string> {
    try {
      return String((await answerWithin(PATIENCE_MS, Notifications.getDevicePushTokenAsync())).data);
    } catch (error) {
      if (!projectId) throw error;
      const { data } = await answerWithin(PATIENCE_MS, Notifications.getExpoPushTokenAsync({ projectId }));
      // The relay would go on to whoever signs in next.
      await Notifications.setAutoServerRegistrationEnabledAsync(false);
      return data;
    }
  },

  /** The phone gets no more pushes, until it is asked for a token again. */
  forgetToken: async (): Promise<void> =>
    answerWithin(PATIENCE_MS, Notifications.unregisterForNotificationsAsync()),

  /** Shows notifications also in front and tells of them, until the answered end: then nothing shows there. */
  listen({ isSeen, onReceived, onTapped, onStartingTap }: PushListener): () => void {
    if (!hasLibrary('ExpoNotificationsEmitter')) return () => {};
    const tell = (hear: (notice: Notice) => void, notification: Library.Notification): void => {
      const notice = noticeOf(notification);
      void isNew(notice).then((isSo) => isSo && hear(notice));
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
    if (last) tell(onStartingTap, last.notification);
    const subscriptions = [
      Notifications.addNotificationReceivedListener((notification) => onReceived(noticeOf(notification))),
      Notifications.addNotificationResponseReceivedListener(({ notification }) =>
        tell(onTapped, notification),
      ),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      Notifications.setNotificationHandler(null);
    };
  },

  /** Notifies at a moment, also when the app does not run then. */
  async schedule(channel: string, at: Date, notice: { title: string; body: string; data: Notice['data'] }) {
    await Notifications.scheduleNotificationAsync({
      content: { ...notice, priority: Notifications.AndroidNotificationPriority.MAX },
      trigger: {
        type: Notifications.SchedulableTriggerInputTypes.DATE,
        date: at,
        channelId: channel,
        // Some makers let all other alarms wait for minutes.
        delivery: 'alarmClock',
      },
    });
  },

  async scheduled(): Promise<Pick<Notice, 'id' | 'data'>[]> {
    const all = await answerWithin(LOOK_MS, Notifications.getAllScheduledNotificationsAsync());
    return all.map(({ identifier, content }) => ({ id: identifier, data: content.data ?? {} }));
  },

  cancel: async (id: string): Promise<void> => Notifications.cancelScheduledNotificationAsync(id),
};
