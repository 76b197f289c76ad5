import { useSyncExternalStore } from 'react';
import { reuseUnchanged } from '../../foundation/data/reuseUnchanged';
import { createEmitter } from '../../foundation/turns/createEmitter';
import { isRecord } from '../../foundation/records/rows';
import { websiteLiveOf, type WebsiteLiveState } from './websiteRecords';

const states = new Map<string, WebsiteLiveState>();

/** Called with the id of a chat when the live status of its visitor changes. */
const onWebsiteLive = createEmitter<[waId: string]>();

/** Stores the live status of a chat's visitor. A response without one leaves the last status as it is. */
export function setWebsiteLive(waId: string, row: unknown): void {
  const before = states.get(waId);
  const next = isRecord(row) ? reuseUnchanged(before, websiteLiveOf(row)) : before;
  if (!next || next === before) return;
  states.set(waId, next);
  onWebsiteLive.emit(waId);
}

export const getWebsiteLive = (waId: string): WebsiteLiveState | null => states.get(waId) ?? null;

export const useWebsiteLive = (waId: string): WebsiteLiveState | null =>
  useSyncExternalStore(onWebsiteLive.add, () => getWebsiteLive(waId));
