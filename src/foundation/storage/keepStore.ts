import type { StoreApi } from 'zustand';
import { ownerNow } from '../session/owner';
import { onSignedIn } from '../session/session';
import { keepUnfinished, loadUnfinished, unfinishedOf } from './unfinished';

type Keeping<State, Work> = {
  /** What is to outlive the app; undefined when there is nothing worth it. */
  workIn: (state: State) => Work | undefined;
  /** Takes in what the phone has kept for this person, beside what they may have begun before the phone could say. */
  take: (kept: Work) => void;
  /** To be done before anything is taken in. */
  first?: () => Promise<void>;
};

/**
 * Keeps what this person has begun in a store of the app's, for as long as it takes them: it is there again after a
 * restart, or when they come back behind somebody else. The store empties itself `beforeSignOut`. Answers how to look
 * whether the phone has anything for whoever is here.
 */
export function keepStore<State, Work>(
  key: string,
  store: Pick<StoreApi<State>, 'getState' | 'subscribe'>,
  { workIn, take, first }: Keeping<State, Work>,
): () => Promise<void> {
  /** Whose work the store holds: until the phone has said what it keeps for them nothing is written over that. */
  let holder: string | undefined;

  function keep(): void {
    if (holder === ownerNow()) keepUnfinished(key, workIn(store.getState()), { lasts: true });
  }

  async function look(): Promise<void> {
    try {
      await loadUnfinished();
      await first?.();
      if (holder === ownerNow()) return;
      const kept = unfinishedOf<Work>(key);
      holder = ownerNow();
      if (kept !== undefined) take(kept);
      keep();
    } catch (error) {
      console.warn(`[storage] ${key} cannot be read:`, error);
    }
  }

  store.subscribe(() => void (holder === undefined ? look() : keep()));
  onSignedIn.add(() => void look());
  void look();
  return look;
}
