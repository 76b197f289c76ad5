import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Field } from '../foundation/kit/Field';
import { OptionRow } from '../foundation/kit/OptionRow';
import { SearchInput } from '../foundation/kit/SearchInput';
import { typedMobile } from '../foundation/mobile';
import type { Customer } from '../foundation/saleRecords';
import { hasPin } from '../orders/orderPlace';
import { haptics } from '../platform/haptics';
import { useFoundCustomers } from '../pos/useFoundCustomers';
import { type Drop, NO_PIN, phoneOf } from './drops';

const PAUSE_MS = 250;
const IN_SIGHT = 6;

type Props = {
  drop: Drop;
  onChange: (fields: Partial<Drop>) => void;
  /** A customer whose record says nothing of the door's place. */
  onUnplaced: (drop: Drop) => void;
};

/** Who gets a drop that was added by hand. */
export function DropCustomer({ drop, onChange, onUnplaced }: Props) {
  const [text, setText] = useState('');
  const query = text.trim().length < 2 ? '' : text.trim();
  const { results, isSearching } = useFoundCustomers(query, PAUSE_MS);

  function choose(customer: Customer): void {
    haptics.light();
    setText('');
    const { id, name, mobile, address = '', lat, lng } = customer;
    const place = { lat, lng };
    const chosen: Partial<Drop> = {
      customer_id: id > 0 ? id : undefined,
      customer_name: name,
      customer_phone: phoneOf(mobile),
      delivery_address: address,
      ...(hasPin(place) ? { ...place, location_source: 'customer_profile' } : NO_PIN),
      asked: undefined,
    };
    onChange(chosen);
    if (!hasPin(place)) onUnplaced({ ...drop, ...chosen });
  }

  return (
    <>
      <SearchInput
        value={text}
        onChange={setText}
        placeholder="Search saved customer by name or mobile"
        busy={isSearching}
      />
      {results.length > 0 && (
        <View>
          {results.slice(0, IN_SIGHT).map((customer) => (
            <OptionRow
              key={`${customer.id} ${customer.mobile}`}
              icon="plus"
              label={customer.name}
              hint={`+91 ${customer.mobile}${customer.address ? ` · ${customer.address}` : ''}`}
              on={false}
              onPress={() => choose(customer)}
            />
          ))}
        </View>
      )}
      <View style={styles.pair}>
        <View style={styles.half}>
          <Field
            label="Name"
            value={drop.customer_name}
            onChange={(customer_name) => onChange({ customer_name })}
          />
        </View>
        <View style={styles.half}>
          <Field
            label="10-digit mobile"
            value={drop.customer_phone}
            onChange={(typed) => {
              const customer_phone = typedMobile(typed);
              // Another number is another customer, for whom nobody was asked yet.
              if (customer_phone !== drop.customer_phone)
                onChange({ customer_phone, customer_id: undefined, asked: undefined });
            }}
            keyboardType="phone-pad"
          />
        </View>
      </View>
    </>
  );
}

const styles = StyleSheet.create({ pair: { flexDirection: 'row', gap: 12 }, half: { flex: 1 } });
