import { useEffect, useEffectEvent, useState } from 'react';
import { Field } from '../foundation/kit/Field';
import { FormSheet } from '../foundation/kit/FormSheet';
import { Hint } from '../foundation/kit/Hint';
import { SideBySide } from '../foundation/kit/SideBySide';
import { SwitchRow } from '../foundation/kit/SwitchRow';
import { useUnfinished } from '../foundation/storage/unfinished';
import { reasonOf } from '../foundation/requests/failures';
import { readOwnMobile, readWhole } from '../foundation/texts/typed';
import { fetchGiftDefaults, type GiftPage, saveGift } from './giftClient';
import { type GiftForm, formOf, inputOf } from './giftForm';
import { MediaPicker } from './MediaPicker';
import { useGiftMedia, withNews } from './useGiftMedia';

type Props = {
  /** The page to change, as the back office has it now; none for a new one. */
  gift?: GiftPage;
  onClose: () => void;
  onSaved: (gift: GiftPage) => void;
};

/** Makes a buyer's gift page, or changes one. */
export function GiftFormSheet({ gift, onClose, onSaved }: Props) {
  const typed = useUnfinished(`gift ${gift?.id ?? 'new'}`, () => ({
    form: formOf(gift),
    media: gift?.media ?? [],
    seen: gift?.media ?? [],
  }));
  const { form } = typed.value;
  const setForm = (alter: (now: GiftForm) => GiftForm): void =>
    typed.change((now) => ({ ...now, form: alter(now.form) }));
  // What was begun earlier takes no photo away that the buyer has added since.
  const media = useGiftMedia(withNews(typed.value.media, typed.value.seen, gift?.media), (uploaded) =>
    typed.change((now) => ({ ...now, media: uploaded, seen: gift?.media ?? [] })),
  );
  const [saving, setSaving] = useState(false);
  const [problem, setProblem] = useState('');
  const id = gift?.id;
  const isNew = !gift;
  const change = (next: Partial<GiftForm>): void => setForm((now) => ({ ...now, ...next }));

  const fillIn = useEffectEvent((message: string) =>
    setForm((now) => ({ ...now, message: now.message || message })),
  );
  useEffect(() => {
    if (!isNew) return;
    fetchGiftDefaults().then(
      ({ message }) => fillIn(message),
      () => {},
    );
  }, [isNew]);

  async function save(): Promise<void> {
    const input = inputOf(form);
    if (typeof input === 'string') return setProblem(input);
    setProblem('');
    setSaving(true);
    try {
      const saved = await saveGift({ ...input, media: media.media }, id);
      typed.finish();
      onSaved(saved);
    } catch (error) {
      setProblem(reasonOf(error, 'Could not save'));
    }
    setSaving(false);
  }

  const text = (name: 'buyer' | 'company' | 'billRef' | 'note', label: string, placeholder: string) => (
    <Field
      label={label}
      value={form[name]}
      onChange={(text) => change({ [name]: text })}
      placeholder={placeholder}
      multiline={name === 'note'}
    />
  );
  return (
    <FormSheet
      visible
      title={isNew ? 'New Gift Page' : 'Edit Gift Page'}
      submitLabel={media.uploading ? 'Uploading…' : isNew ? 'Create Gift Page' : 'Save Changes'}
      busy={saving}
      disabled={!!media.uploading}
      problem={problem}
      locked={saving}
      onClose={onClose}
      onSubmit={() => void save()}
    >
      {typed.isBegun && <Hint text="Typed before and not saved yet." />}
      {text('buyer', 'From (Buyer Name)', 'Anand Kulkarni')}
      {text('company', 'Company', 'Sahyadri Tools, Pune')}
      <Field
        label="Buyer Mobile"
        value={form.mobile}
        onChange={(mobile) => change({ mobile })}
        placeholder="98200 55101"
        keyboardType="phone-pad"
        reads={readOwnMobile}
      />
      <SideBySide>
        <Field
          label="Boxes"
          value={form.boxes}
          onChange={(boxes) => change({ boxes })}
          reads={readWhole}
          placeholder="120"
          keyboardType="number-pad"
        />
        {text('billRef', 'Bill / Order No', 'Optional')}
      </SideBySide>
      <Field label="Message" value={form.message} onChange={(message) => change({ message })} multiline />
      {text('note', 'Extra Note (optional)', 'Thank you for ten wonderful years…')}
      <MediaPicker {...media} />
      <SwitchRow
        title="Show Say Thank You"
        text="Receivers can WhatsApp the buyer"
        on={form.takesThanks}
        onChange={(takesThanks) => change({ takesThanks })}
      />
      <SwitchRow
        title="Daily WhatsApp Update"
        text="Buyer hears how many opened it"
        on={form.sendsUpdates}
        onChange={(sendsUpdates) => change({ sendsUpdates })}
      />
    </FormSheet>
  );
}
