import { useEffect, useState } from 'react';
import { reuseUnchanged } from '../../foundation/data/reuseUnchanged';
import { createListStore } from '../../foundation/storage/createListStore';
import { haptics } from '../../platform/haptics';
import type { ChatMessage } from '../chatRecords';

export type StarKey = number | string;

/** Key under which a starred message is stored. */
export const starKeyOf = ({ id, created_at }: ChatMessage): StarKey => id || created_at;

const createStore = (waId: string) =>
  createListStore<StarKey>(
    `@kvr_starred_${waId}`,
    (key) => typeof key === 'number' || typeof key === 'string',
  );

/** One store for each chat, so that changes made at the same time do not overwrite each other. */
const stores = new Map<string, ReturnType<typeof createStore>>();

function storeOf(waId: string): ReturnType<typeof createStore> {
  const store = stores.get(waId) ?? createStore(waId);
  stores.set(waId, store);
  return store;
}

/** The starred messages of a chat. They are only stored on this phone. */
export function useStars(waId: string) {
  const [starred, setStarred] = useState<readonly StarKey[]>([]);
  useEffect(() => {
    let isOpen = true;
    storeOf(waId)
      .read()
      .catch(() => [])
      .then((keys) => isOpen && setStarred((before) => reuseUnchanged(before, keys)));
    return () => {
      isOpen = false;
    };
  }, [waId]);

  function toggleStar(message: ChatMessage): void {
    const key = starKeyOf(message);
    const isStarred = starred.includes(key);
    haptics[isStarred ? 'warning' : 'success']();
    const alter = (before: readonly StarKey[]): StarKey[] => {
      const others = before.filter((one) => one !== key);
      return isStarred ? others : [...others, key];
    };
    setStarred(alter);
    // If it cannot be stored, the star lasts as long as the chat is open.
    storeOf(waId)
      .change(alter)
      .catch(() => {});
  }
  return { starred, toggleStar };
}
