import { showWarningAlert } from '../foundation/alerts/alertStore';
import { SHOP_CITY, SHOP_STATE } from '../foundation/config';
import { useForm } from '../foundation/forms/useForm';
import { Field } from '../foundation/kit/Field';
import { FormSheet } from '../foundation/kit/FormSheet';
import { IconDisc } from '../foundation/kit/IconDisc';
import { readMobile, valueOr } from '../foundation/texts/typedInput';
import { useCloseWhenDone } from './writing/useCloseWhenDone';

export type NewContact = { name: string; mobile: string; city: string; address: string };

type Props = {
  visible: boolean;
  initialName?: string;
  initialPhone?: string;
  /** Saves the customer, then opens or links their chat. Resolves to false if saving failed. */
  onSave: (contact: NewContact) => Promise<boolean>;
  onClose: () => void;
};

export const AddNewContactModal = ({ visible, ...sheet }: Props) => visible && <ContactSheet {...sheet} />;

function ContactSheet({ initialName = '', initialPhone = '', onSave, onClose }: Omit<Props, 'visible'>) {
  const form = useForm({
    draftKey: `new contact ${initialPhone || initialName}`,
    record: { name: initialName, mobile: initialPhone, city: '', address: '' },
    readLatest: null,
  });
  const { name, mobile, city, address } = form.now;
  const { busy, closeWhenDone } = useCloseWhenDone(onClose);

  function save(): void {
    if (!name.trim()) return showWarningAlert('Missing Name', 'Please enter customer name.');
    const number = valueOr(readMobile(mobile), '');
    if (!number) return showWarningAlert('Invalid Mobile', 'Please enter a valid 10-digit mobile number.');
    const contact = { name: name.trim(), mobile: number, city: city.trim(), address: address.trim() };
    void closeWhenDone(form.save(() => onSave(contact)));
  }

  return (
    <FormSheet
      form={form}
      title="Add New Customer Contact"
      picture={<IconDisc icon="user-plus" />}
      submitLabel="Save Contact & Start Chat"
      busy={busy}
      onClose={onClose}
      onSubmit={save}
    >
      <Field
        autoFocus
        label="Customer Full Name *"
        {...form.field('name')}
        placeholder="e.g. Anjali Gokhale"
      />
      <Field
        label="WhatsApp / Mobile Number *"
        {...form.field('mobile')}
        reads={readMobile}
        placeholder="e.g. 9822012345"
      />
      <Field
        label="City / Area (Optional)"
        {...form.field('city')}
        placeholder={`e.g. ${SHOP_CITY}, ${SHOP_STATE}`}
      />
      <Field
        label="Address (Optional)"
        {...form.field('address')}
        placeholder="Shop/House number, Street…"
        multiline
      />
    </FormSheet>
  );
}
