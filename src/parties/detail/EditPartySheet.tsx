import { useState } from 'react';
import { strictNumber } from '../../foundation/numbers';
import { reasonOf } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import { updateParty } from '../partiesClient';
import { PartyFormSheet, type PartyTexts } from '../PartyFormSheet';
import { type PartyDetail, type PartyEdit, toPartyEdit } from '../partyRecords';

const NUMBERS = ['creditLimit', 'creditGraceDays', 'openingBalance'] as const;
const TEXTS = [
  'name',
  'mobile',
  'whatsapp',
  'address',
  'city',
  'pincode',
  'state',
  'gstin',
  'notes',
] as const;

type Texts = PartyTexts<(typeof NUMBERS)[number] | (typeof TEXTS)[number]>;

const textsOf = (edit: PartyEdit): Texts => ({
  ...edit,
  creditLimit: String(edit.creditLimit || ''),
  creditGraceDays: String(edit.creditGraceDays || ''),
  openingBalance: String(edit.openingBalance || ''),
});

/** The record as it is now, with what was typed over it; or what was typed that is no number. */
function editedOf(now: PartyEdit, typed: Partial<Texts>): PartyEdit | { fault: string } {
  const edit = { ...now };
  for (const name of TEXTS) edit[name] = typed[name] ?? now[name];
  for (const name of NUMBERS) {
    const text = typed[name];
    const value = text === undefined ? now[name] : strictNumber(text);
    if (value === null) return { fault: `"${text}" is not a number` };
    edit[name] = value;
  }
  return edit;
}

type Props = { detail: PartyDetail; onClose: () => void; onSaved: () => void };

/** Changes a customer's record. */
export function EditPartySheet({ detail, onClose, onSaved }: Props) {
  const now = toPartyEdit(detail.profile, detail.openingBalance);
  // What was not typed follows the record: it may change while the form is open.
  const [typed, setTyped] = useState<Partial<Texts>>({});
  const [error, setError] = useState('');
  const [busy, setBusy] = useState(false);
  const texts = { ...textsOf(now), ...typed };

  async function save(): Promise<void> {
    const edit = editedOf(now, typed);
    if ('fault' in edit) return setError(edit.fault);
    setError('');
    setBusy(true);
    try {
      await updateParty(edit);
      haptics.success();
      onSaved();
    } catch (problem) {
      setError(reasonOf(problem, 'Could not save changes.'));
      setBusy(false);
    }
  }

  return (
    <PartyFormSheet
      title="Edit Party"
      subtitle={texts.name}
      texts={texts}
      onChange={(change) => setTyped((before) => ({ ...before, ...change }))}
      error={error}
      submitLabel="Save changes"
      busyLabel="Saving…"
      busy={busy}
      onSubmit={() => void save()}
      onClose={onClose}
      cards={[
        {
          title: 'Identity',
          fields: [
            ['name', 'Name'],
            ['mobile', 'Mobile'],
            ['whatsapp', 'WhatsApp'],
          ],
        },
        {
          title: 'Address',
          fields: [
            ['address', 'Address'],
            ['city', 'City'],
            ['pincode', 'Pincode'],
            ['state', 'State'],
          ],
        },
        {
          title: 'Business',
          fields: [
            ['gstin', 'GSTIN'],
            ['creditLimit', 'Credit limit'],
            ['creditGraceDays', 'Credit grace days'],
            ['notes', 'Notes'],
          ],
        },
        {
          title: 'Opening balance',
          fields: [['openingBalance', 'Amount (+ they owe, − advance)']],
          note: 'Setting this to 0 removes the opening-balance entry and re-derives what this party owes from their bills and receipts.',
        },
      ]}
    />
  );
}
