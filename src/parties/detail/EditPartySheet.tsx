import { strictNumber } from '../../foundation/texts/numbers';
import { useParts } from '../../foundation/data/useParts';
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

const fieldsOf = (edit: PartyEdit): Texts => ({
  ...edit,
  creditLimit: String(edit.creditLimit || ''),
  creditGraceDays: String(edit.creditGraceDays || ''),
  openingBalance: String(edit.openingBalance || ''),
});

/** What was typed, as it is saved, and what of it is no number. */
function readTyped(typed: Partial<Texts>) {
  const change: Partial<PartyEdit> = {};
  let fault = '';
  for (const name of TEXTS) if (typed[name] !== undefined) change[name] = typed[name];
  for (const name of NUMBERS) {
    const text = typed[name];
    if (text === undefined) continue;
    const value = strictNumber(text);
    if (value === null) fault ||= `"${text}" is not a number`;
    else change[name] = value;
  }
  return { change, fault };
}

type Props = {
  detail: PartyDetail;
  onClose: () => void;
  /** The record has changed, or nobody said whether it has. */
  onChanged: () => void;
};

/** Changes a customer's record. */
export function EditPartySheet({ detail, onClose, onChanged }: Props) {
  const { profile, openingBalance } = detail;
  // What was not typed follows the record: it may change while the form is open.
  const [typed, enter] = useParts<Partial<Texts>>({});
  const texts = { ...fieldsOf(toPartyEdit(profile, openingBalance)), ...typed };
  const { change, fault } = readTyped(typed);

  return (
    <PartyFormSheet
      title="Edit Party"
      subtitle={texts.name}
      texts={texts}
      onChange={enter}
      fault={fault}
      submitLabel="Save changes"
      busyLabel="Saving…"
      onSave={async () => {
        await updateParty(profile.id, change);
        onClose();
        onChanged();
      }}
      otherwise="Could not save changes."
      onUnsure={onChanged}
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
