import { useState } from 'react';
import { Field } from '../foundation/kit/Field';
import { FormSheet } from '../foundation/kit/FormSheet';
import { Hint } from '../foundation/kit/Hint';
import { LoadNote } from '../foundation/kit/LoadNote';
import { SwitchRow } from '../foundation/kit/SwitchRow';
import { reasonOf } from '../foundation/requests/failures';
import { usePageData } from '../foundation/data/usePageData';
import { useParts } from '../foundation/data/useParts';
import { fetchGiftDefaults, type GiftDefaults, saveGiftDefaults } from './giftClient';
import { MediaPicker } from './MediaPicker';
import { useGiftMedia } from './useGiftMedia';

type Props = { onClose: () => void; onSaved: () => void };

/** What every gift page shows that has no message, photos or video of its own. */
export function GiftDefaultsSheet({ onClose, onSaved }: Props) {
  const media = useGiftMedia();
  const stored = usePageData({
    active: true,
    async read() {
      const { media: known, ...texts } = await fetchGiftDefaults();
      media.change(known);
      return texts;
    },
    otherwise: 'Could not load',
  });
  const [edits, change] = useParts<Partial<GiftDefaults>>({});
  const [saving, setSaving] = useState(false);
  const [problem, setProblem] = useState('');
  // They are saved as a whole: unread, they would wipe those of the back office.
  const form = stored.data && { ...stored.data, ...edits };

  async function save(texts: Omit<GiftDefaults, 'media'>): Promise<void> {
    setProblem('');
    setSaving(true);
    try {
      await saveGiftDefaults({ ...texts, media: media.media });
      onSaved();
    } catch (error) {
      setProblem(reasonOf(error, 'Could not save'));
    }
    setSaving(false);
  }

  return (
    <FormSheet
      visible
      title="Default Photos & Video"
      submitLabel={media.uploading ? 'Uploading…' : 'Save Defaults'}
      busy={saving}
      disabled={!form || !!media.uploading}
      problem={problem}
      locked={saving}
      onClose={onClose}
      onSubmit={() => form && void save(form)}
    >
      <Hint text="Shown on every gift page that has no photos, video or message of its own." />
      {form ? (
        <>
          <Field
            label="Default Message"
            value={form.message}
            onChange={(message) => change({ message })}
            multiline
          />
          <Field
            label="Default Extra Note"
            value={form.note}
            onChange={(note) => change({ note })}
            placeholder="Optional"
            multiline
          />
          <MediaPicker {...media} />
          <SwitchRow
            title="Daily WhatsApp Updates"
            text="To buyers, only on days their page was opened"
            on={form.sendsUpdates}
            onChange={(sendsUpdates) => change({ sendsUpdates })}
          />
        </>
      ) : (
        <LoadNote problem={stored.error} loading="Loading the defaults…" onRetry={stored.retry} />
      )}
    </FormSheet>
  );
}
