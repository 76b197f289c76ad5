import { useState } from 'react';
import { PillChoice } from '../foundation/kit/PillChoice';
import { useParts } from '../foundation/data/useParts';
import { createParty } from './partiesClient';
import { PartyFormSheet, readTexts } from './PartyFormSheet';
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
};

type Props = {
  onClose: () => void;
  onAdded: (customer: Party) => void;
  /** Nobody answered, so they may be in the book all the same. */
  onUnsure: () => void;
};

export function AddCustomerSheet({ onAdded, ...ends }: Props) {
  const [texts, change] = useParts(EMPTY);
  const [customerType, setCustomerType] = useState('retail');

  function faultOf(): string {
    if (!texts.name.trim()) return 'Please enter customer name';
    return texts.mobile.trim() ? '' : 'Please enter a valid 10-digit mobile number';
  }

  return (
    <PartyFormSheet
      {...ends}
      title="Add Customer"
      subtitle="Create new customer in CRM"
      texts={texts}
      onChange={change}
      fault={faultOf()}
      submitLabel="Save Customer"
      busyLabel="Creating Customer…"
      onSave={async () => {
        const entered = readTexts(texts);
        onAdded(
          await createParty({ ...entered, customerType, openingBalance: Number(entered.openingBalance) }),
        );
      }}
      otherwise="Failed to add customer."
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
              value={customerType}
              onChange={setCustomerType}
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
