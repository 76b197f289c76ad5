import { useState } from 'react';
import { tellFailure } from '../../foundation/alerts/alertStore';
import { reasonOf } from '../../foundation/requests/failures';
import { useReloadGuard } from '../../foundation/turns/reloadGuard';
import { usePageData } from '../../foundation/data/usePageData';
import { haptics } from '../../platform/haptics';
import { type AlertDraft, alertDraftOf, changesOf, isChanged, ringListOf } from './alertDraft';
import { fetchNotifySettings, type NotifySettings, saveNotifySettings } from './orderAlertsClient';

/** Changes that are not saved yet, with the settings that they were made to. */
type Edits = { of: NotifySettings; draft: AlertDraft };

/** The settings and what somebody makes of them. Fresh ones that arrive meanwhile leave the changes alone. */
export function useAlertSettings(active: boolean) {
  const [edits, setEdits] = useState<Edits | null>(null);
  const [saving, setSaving] = useState(false);
  const page = usePageData({
    active,
    read: fetchNotifySettings,
    otherwise: 'Could not load settings.',
  });
  const settings = edits?.of ?? page.data;
  const draft = edits?.draft ?? (settings && alertDraftOf(settings));
  useReloadGuard(!!edits);

  function save({ of, draft: sent }: Edits): void {
    setSaving(true);
    saveNotifySettings(sent.ring, ringListOf(sent), changesOf(of, sent)).then(
      (saved) => {
        setSaving(false);
        page.change(() => saved);
        // What was changed while it was being saved is still to be saved.
        setEdits((now) => (now && now.draft !== sent ? { of: saved, draft: now.draft } : null));
        haptics.success();
      },
      (error: unknown) => {
        setSaving(false);
        haptics.error();
        tellFailure('Save nahi hua', reasonOf(error, 'Internet check karke dobara try karein.'));
      },
    );
  }

  return {
    ...page,
    settings,
    draft,
    isUnsaved: !!edits,
    saving,
    change(next: AlertDraft): void {
      if (settings) setEdits(isChanged(settings, next) ? { of: settings, draft: next } : null);
    },
    undo: () => setEdits(null),
    save: () => {
      if (edits) save(edits);
    },
  };
}
