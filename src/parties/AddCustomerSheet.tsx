import { PillChoice } from '../foundation/kit/PillChoice';
import { useForm } from '../foundation/forms/useForm';
import { createParty } from './partiesClient';
import { normalizePartyTexts, PartyFormSheet } from './PartyFormSheet';
import type { Party } from './partyRecords';

const EMPTY = {
  name: '',
  mobile: '',
  whatsapp: '',
  address: '',
  city: '',
  state: '',
  pincode: '',
  gstin: '',
  notes: '',
  openingBalance: '',
  customerType: 'retail',
};

function customerOf(form: typeof EMPTY, changed: readonly (keyof typeof EMPTY)[]) {
  const texts = normalizePartyTexts(form, changed);
  if (!texts.name.trim()) return 'Please enter customer name';
  if (!texts.mobile.trim()) return 'Please enter a valid 10-digit mobile number';
  return { ...texts, openingBalance: Number(texts.openingBalance) };
}

type Props = {
  onClose: () => void;
  onAdded: (customer: Party) => void;
  /** Called when saving failed without a clear refusal: the customer may have been created all the same. */
  onUnsure: () => void;
};

export function AddCustomerSheet({ onAdded, ...callbacks }: Props) {
  const form = useForm({ draftKey: 'new customer', record: EMPTY, readLatest: null, reads: customerOf });
  return (
    <PartyFormSheet
      {...callbacks}
      title="Add Customer"
      subtitle="Create new customer in CRM"
      form={form}
      submitLabel="Save Customer"
      busyLabel="Creating Customer…"
      onSave={async () => onAdded(await form.save(createParty))}
      fallbackError="Failed to add customer."
      cards={[
        {
          title: 'Identity',
          fields: [
            ['name', 'Customer Name *'],
            ['mobile', 'Mobile Number * (10 digits)'],
            ['whatsapp', 'WhatsApp (optional)'],
          ],
          extra: (
            <PillChoice
              label="Customer Type"
              choices={[
                { key: 'retail', text: 'Retail' },
                { key: 'wholesale', text: 'Wholesale' },
              ]}
              {...form.field('customerType')}
            />
          ),
        },
        {
          title: 'Address & Location',
          fields: [
            ['address', 'Address'],
            ['city', 'City'],
            ['state', 'State'],
            ['pincode', 'Pincode'],
          ],
        },
        {
          title: 'Business & GST',
          fields: [
            ['gstin', 'GSTIN (optional)'],
            ['notes', 'Notes (optional)'],
          ],
        },
        {
          title: 'Opening Balance',
          fields: [['openingBalance', 'Amount (+ they owe, − advance)']],
          note: 'Optional opening balance. Positive indicates money owed to the store, negative indicates advance received.',
        },
      ]}
    />
  );
}
