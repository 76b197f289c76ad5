import { Field } from '../foundation/kit/Field';
import { SideBySide } from '../foundation/kit/SideBySide';
import type { Customer } from '../foundation/records/customerRecords';
import { readIndianMobile, valueOr } from '../foundation/texts/typedInput';
import { hasPin } from '../places/orderPlace';
import { CustomerSearch } from './CustomerSearch';
import { type Drop, dropPhoneChange, indianMobileDigits, NO_PIN } from './drops';

type Props = {
  drop: Drop;
  onChange: (fields: Partial<Drop>) => void;
  /** Called when the chosen customer has no saved pin. */
  onUnplaced: (drop: Drop) => void;
};

/** The customer of a drop that was added by hand: a saved one, or name and mobile as typed. */
export function DropCustomer({ drop, onChange, onUnplaced }: Props) {
  function choose(customer: Customer): void {
    const { id, name, mobile, address = '', lat, lng } = customer;
    const place = { lat, lng };
    const chosen: Partial<Drop> = {
      customer_id: id > 0 ? id : undefined,
      customer_name: name,
      customer_phone: indianMobileDigits(mobile),
      delivery_address: address,
      ...(hasPin(place) ? { ...place, location_source: 'customer_profile' } : NO_PIN),
      asked: undefined,
      search: undefined,
      typed: { ...drop.typed, phone: undefined },
    };
    onChange(chosen);
    if (!hasPin(place)) onUnplaced({ ...drop, ...chosen });
  }

  return (
    <>
      <CustomerSearch
        placeholder="Search saved customer by name or mobile"
        pauseMs={250}
        code="+91 "
        iconOf={() => 'plus'}
        onChoose={choose}
      />
      <SideBySide>
        <Field
          label="Name"
          value={drop.customer_name}
          onChange={(customer_name) => onChange({ customer_name })}
        />
        <Field
          label="10-digit mobile"
          value={drop.typed?.phone ?? drop.customer_phone}
          onChange={(phone) => {
            const customer_phone = valueOr(readIndianMobile(phone), '');
            onChange({
              typed: { ...drop.typed, phone },
              ...(customer_phone !== drop.customer_phone && dropPhoneChange(drop, customer_phone)),
            });
          }}
          reads={readIndianMobile}
        />
      </SideBySide>
    </>
  );
}
