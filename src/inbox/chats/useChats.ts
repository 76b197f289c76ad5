import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLiveData } from '../../foundation/data/useLiveData';
import type { Chat } from '../chatRecords';
import { fetchWhatsAppChats } from '../inboxClient';
import { inboxStorage } from '../inboxStorage';
import { subscribeWaLive, type WaLiveEvent } from '../waLive';
const POLL_MS = 10_000;
/** As long as the back office tells of changes by itself. */
const LIVE_POLL_MS = 45_000;

/** One load answers a burst of events. */
const SOON_MS = 300;
const BETWEEN_MS = 4000;

const LIST_EVENTS = ['message', 'chats', 'contact'];

const readChats = (): Promise<Chat[]> => fetchWhatsAppChats();

type Wanted = {
  /** The page is in front. */
  active: boolean;
  /** The list is what is seen of it. */
  listed: boolean;
  /** Hears of messages, for the chat that is open. */
  onMessage: (event: WaLiveEvent) => void;
};

/** All conversations as the back office tells of them; the phone's copy until it does. */
export function useChats({ active, listed, onMessage }: Wanted) {
  const [isLive, setLive] = useState(false);
  const [stored, setStored] = useState<Chat[] | null>(null);
  const { data, error, change, ...live } = useLiveData(
    readChats,
    isLive ? LIVE_POLL_MS : POLL_MS,
    active && listed,
  );

  useEffect(() => {
    void inboxStorage.getChatsCache().then(setStored);
  }, []);

  const refreshed = useRef(-Infinity);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const refreshSoon = useEffectEvent(() => {
    if (listed) void live.reload();
  });
  const hear = useEffectEvent((event: WaLiveEvent) => {
    if (event.type === 'message') onMessage(event);
    if (!LIST_EVENTS.includes(event.type) || timer.current !== undefined) return;
    const wait = Math.max(SOON_MS, refreshed.current + BETWEEN_MS - performance.now());
    timer.current = setTimeout(() => {
      timer.current = undefined;
      refreshed.current = performance.now();
      refreshSoon();
    }, wait);
  });
  useEffect(() => {
    if (!active) return undefined;
    const stop = subscribeWaLive((event) => hear(event), setLive);
    return () => {
      stop();
      setLive(false);
    };
  }, [active]);
  useEffect(() => () => clearTimeout(timer.current), []);

  const copy = stored?.length ? stored : null;
  return {
    ...live,
    /** Null until there is anything to show. */
    chats: data ?? copy,
    /** Why there is nothing new. */
    problem: error,
    isLive,
    /** Shows what is known to have changed, also the next time that the app is opened without a connection. */
    change(alter: (chats: Chat[]) => Chat[]): void {
      change(alter);
      // Until the list has come, what is seen is the phone's copy.
      setStored((copies) => copies && alter(copies));
      if (data) void inboxStorage.saveChatsCache(alter(data));
    },
    refresh(): void {
      live.refresh();
    },
  };
}
