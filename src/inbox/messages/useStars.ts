import { useEffect, useState } from 'react';
import { keepSame } from '../../foundation/data/keepSame';
import { orderedStore } from '../../foundation/storage/orderedStore';
import { haptics } from '../../platform/haptics';
import type { ChatMessage } from '../chatRecords';

export type StarKey = number | string;

/** By which a starred message is found again. */
export const starKeyOf = ({ id, created_at }: ChatMessage): StarKey => id || created_at;

const storeOf = (waId: string) =>
  orderedStore<StarKey>(`@kvr_starred_${waId}`, (key) => typeof key === 'number' || typeof key === 'string');

/** One for each chat, so that no star is lost to another one. */
const stores = new Map<string, ReturnType<typeof storeOf>>();

function starsOf(waId: string): ReturnType<typeof storeOf> {
  const store = stores.get(waId) ?? storeOf(waId);
  stores.set(waId, store);
  return store;
}

/** The messages of the open chat that staff want to find again. Only this phone knows them. */
export function useStars(waId: string) {
  const [starred, setStarred] = useState<readonly StarKey[]>([]);
  useEffect(() => {
    let isOpen = true;
    starsOf(waId)
      .read()
      .catch(() => [])
      .then((keys) => isOpen && setStarred((before) => keepSame(before, keys)));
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
    // Without a copy the star lasts as long as the chat is open.
    starsOf(waId)
      .change(alter)
      .catch(() => {});
  }
  return { starred, toggleStar };
}
