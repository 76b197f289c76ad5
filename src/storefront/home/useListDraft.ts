import { useState } from 'react';

/** A list that is edited here and then stored as a whole. Until somebody edits it, it follows what is stored. */
export function useListDraft<Item>(stored: Item[], save: (items: Item[]) => Promise<boolean>) {
  const [draft, setDraft] = useState<Item[] | null>(null);
  const [saving, setSaving] = useState(false);
  return {
    shown: draft ?? stored,
    isChanged: !!draft,
    saving,
    change: (items: Item[]): void => setDraft(items),
    async save(): Promise<void> {
      if (!draft) return;
      setSaving(true);
      const isSaved = await save(draft);
      setSaving(false);
      // What was changed meanwhile is still to be saved.
      if (isSaved) setDraft((now) => (now === draft ? null : now));
    },
  };
}
