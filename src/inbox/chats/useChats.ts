import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLiveData } from '../../foundation/data/useLiveData';
import type { Chat } from '../chatRecords';
import { fetchWhatsAppChats } from '../inboxClient';
import { inboxStorage } from '../inboxStorage';
import { subscribeWaLive, type WaLiveEvent } from '../waLive';
const POLL_MS = 10_000;
/** Polling interval while live updates work. */
const LIVE_POLL_MS = 45_000;

/** Wait this long before reloading, so that several events in a row cause a single load. */
const BATCH_MS = 300;
const MIN_INTERVAL_MS = 4000;

const LIST_EVENTS = ['message', 'chats', 'contact'];

const readChats = (): Promise<Chat[]> => fetchWhatsAppChats();

type Options = {
  /** Whether the page is visible. */
  active: boolean;
  /** Whether the list is not covered by an open chat. */
  listed: boolean;
  /** Called for every new message, so that the open chat can load it. */
  onMessage: (event: WaLiveEvent) => void;
};

/** All chats from the back office; until they have loaded, those cached on the phone. */
export function useChats({ active, listed, onMessage }: Options) {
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

  const lastReloadAt = useRef(-Infinity);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const reloadList = useEffectEvent(() => {
    if (listed) void live.reload();
  });
  const handleEvent = useEffectEvent((event: WaLiveEvent) => {
    if (event.type === 'message') onMessage(event);
    if (!LIST_EVENTS.includes(event.type) || timer.current !== undefined) return;
    const wait = Math.max(BATCH_MS, lastReloadAt.current + MIN_INTERVAL_MS - performance.now());
    timer.current = setTimeout(() => {
      timer.current = undefined;
      lastReloadAt.current = performance.now();
      reloadList();
    }, wait);
  });
  useEffect(() => {
    if (!active) return undefined;
    const stop = subscribeWaLive((event) => handleEvent(event), setLive);
    return () => {
      stop();
      setLive(false);
    };
  }, [active]);
  useEffect(() => () => clearTimeout(timer.current), []);

  const cachedChats = stored?.length ? stored : null;
  return {
    ...live,
    /** Null until there are loaded or cached chats. */
    chats: data ?? cachedChats,
    /** Why the last load failed; empty if it did not. */
    problem: error,
    isLive,
    /** Changes the list at once, without waiting for the next load, and also the copy cached on the phone. */
    change(alter: (chats: Chat[]) => Chat[]): void {
      change(alter);
      // Until the list has loaded, the user sees the cached copy.
      setStored((copies) => copies && alter(copies));
      if (data) void inboxStorage.saveChatsCache(alter(data));
    },
    refresh(): void {
      live.refresh();
    },
  };
}
