import chime from '../../assets/sounds/order_ring_chime.wav';
import { appState } from './appState.web';
import { showPrintedLabel } from './demoPrinter/showPrintedLabel';
import type { PrintedLabel } from './demoPrinter/tsplReader';
import { keyValue } from './keyValue.web';
import { followLink } from './links.web';
import { pageOrigin } from './origin.web';
import { hideBanner, showBanner } from './pushBanner';
import type { Channel, PushListener, PushNotice } from './pushes';
import { shortSound } from './shortSound.web';

/**
 * A push of the demo back office. Without a title it shows no notification. Its link is opened when the
 * notification is pressed.
 */
export type DemoPush = { title?: string; body?: string; link?: string; data: Record<string, string> };

const TOKEN = 'demo_push_token';
const OFFICE = process.env.EXPO_PUBLIC_BACK_OFFICE_URL || pageOrigin;

let listener: PushListener | null = null;
let stream: EventSource | undefined;
/** A tap that came while nothing was listening. */
let pendingTap: PushNotice | null = null;
let count = 0;

/** Data of the scheduled notifications by their ids, for tests. */
export const scheduledNotifications = new Map<string, PushNotice['data']>();

/** Taps a notification, as a user would. */
export function tapNotification(notice: PushNotice): void {
  if (listener) listener.onTapped(notice);
  else pendingTap = notice;
}

/** Delivers a push, as a phone's push service would. */
export function deliverPush({ title, body = '', link, data }: DemoPush): PushNotice {
  const notice = { id: `push ${++count}`, title: title ?? null, data };
  const isInFront = appState.isInFront();
  const shows = isInFront ? listener && !listener.isSeen(notice) : true;
  if (title && shows)
    showBanner(title, body, () => (link ? followLink(link) : tapNotification(notice)), !!link);
  if (link) shortSound(chime).play();
  if (isInFront) listener?.onReceived(notice);
  return notice;
}

/** Browsers receive pushes from a stream of the demo back office; tests deliver them themselves. */
function listenTo(token: string): void {
  if (stream || typeof EventSource === 'undefined') return;
  stream = new EventSource(`${OFFICE}/demo/pushes?token=${token}`);
  stream.onmessage = ({ data }) => {
    const news = JSON.parse(data as string) as DemoPush | { paper: PrintedLabel } | { settled: string };
    if ('paper' in news) showPrintedLabel(news.paper);
    else if ('settled' in news) hideBanner(news.settled);
    else deliverPush(news);
  };
}

export const pushes = {
  areAllowed: async (_asks: boolean): Promise<boolean> => true,

  setChannel: async (_channel: Channel): Promise<void> => {},

  async token(_projectId: string): Promise<string> {
    const token = (await keyValue.get(TOKEN)) ?? `browser-${Math.random().toString(36).slice(2)}`;
    await keyValue.set(TOKEN, token);
    listenTo(token);
    return token;
  },

  async forgetToken(): Promise<void> {
    stream?.close();
    stream = undefined;
    await keyValue.remove(TOKEN);
  },

  listen(next: PushListener): () => void {
    listener = next;
    const starting = pendingTap;
    pendingTap = null;
    // Asynchronously, as on a phone, because the modules that react to the tap may still be starting.
    if (starting) queueMicrotask(() => next.onStartingTap(starting));
    return () => {
      if (listener === next) listener = null;
    };
  },

  async schedule(_channel: string, at: Date, notice: Omit<PushNotice, 'id'>): Promise<void> {
    const id = `scheduled ${++count}`;
    scheduledNotifications.set(id, notice.data);
    setTimeout(
      () => scheduledNotifications.delete(id) && deliverPush(notice as DemoPush),
      at.getTime() - Date.now(),
    );
  },

  scheduled: async (): Promise<Pick<PushNotice, 'id' | 'data'>[]> =>
    [...scheduledNotifications].map(([id, data]) => ({ id, data })),

  cancel: async (id: string): Promise<void> => {
    scheduledNotifications.delete(id);
  },
};
