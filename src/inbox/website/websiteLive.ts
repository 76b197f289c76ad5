import { useSyncExternalStore } from 'react';
import { keepSame } from '../../foundation/data/keepSame';
import { listenerSet } from '../../foundation/turns/listenerSet';
import { isRecord } from '../../foundation/records/rows';
import { websiteLiveOf, type WebsiteLiveState } from './websiteRecords';

const states = new Map<string, WebsiteLiveState>();

/** Hears which chat's visitor has gone on. */
const onWebsiteLive = listenerSet<[waId: string]>();

/** An answer that says nothing of the visitor leaves what was known before. */
export function setWebsiteLive(waId: string, row: unknown): void {
  const before = states.get(waId);
  const next = isRecord(row) ? keepSame(before, websiteLiveOf(row)) : before;
  if (!next || next === before) return;
  states.set(waId, next);
  onWebsiteLive.tell(waId);
}

export const getWebsiteLive = (waId: string): WebsiteLiveState | null => states.get(waId) ?? null;

export const useWebsiteLive = (waId: string): WebsiteLiveState | null =>
  useSyncExternalStore(onWebsiteLive.add, () => getWebsiteLive(waId));
