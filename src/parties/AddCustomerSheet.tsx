import { useState } from 'react';
import { View } from 'react-native';
import { label } from '../foundation/formStyles';
import { TabPills } from '../foundation/kit/TabPills';
import { Text } from '../foundation/kit/Text';
import { strictNumber } from '../foundation/numbers';
import { reasonOf } from '../foundation/requests/failures';
import { haptics } from '../platform/haptics';
import { createParty } from './partiesClient';
import { PartyFormSheet } from './PartyFormSheet';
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

type Props = { onClose: () => void; onAdded: (customer: Party) => void };

export function AddCustomerSheet({ onClose, onAdded }: Props) {
  const [texts, setTexts] = useState(EMPTY);
  const [customerType, setCustomerType] = useState('retail');
  const [error, setError] = useState('');
  const [busy, setBusy] = useState(false);

  async function save(): Promise<void> {
    const openingBalance = strictNumber(texts.openingBalance);
    if (!texts.name.trim()) return setError('Please enter customer name');
    if (texts.mobile.length < 10) return setError('Please enter a valid 10-digit mobile number');
    if (openingBalance === null) return setError(`"${texts.openingBalance}" is not an amount`);
    setError('');
    setBusy(true);
    try {
      const customer = await createParty({ ...texts, customerType, openingBalance });
      haptics.success();
      onAdded(customer);
    } catch (problem) {
      haptics.error();
      setError(reasonOf(problem, 'Failed to add customer.'));
      setBusy(false);
    }
  }

  return (
    <PartyFormSheet
      title="Add Customer"
      subtitle="Create new customer in CRM"
      texts={texts}
      onChange={(change) => setTexts((now) => ({ ...now, ...change }))}
      error={error}
      submitLabel="Save Customer"
      busyLabel="Creating Customer…"
      busy={busy}
      onSubmit={() => void save()}
      onClose={onClose}
      cards={[
        {
          title: 'Identity',
          fields: [
            ['name', 'Customer Name *'],
            ['mobile', 'Mobile Number * (10 digits)'],
            ['whatsapp', 'WhatsApp (optional)'],
          ],
          extra: (
            <View style={{ gap: 6 }}>
              <Text style={label}>Customer Type</Text>
              <TabPills
                tabs={[
                  { key: 'retail', text: 'Retail' },
                  { key: 'wholesale', text: 'Wholesale' },
                ]}
                value={customerType}
                onChange={setCustomerType}
              />
            </View>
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
