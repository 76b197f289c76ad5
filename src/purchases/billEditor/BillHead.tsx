import { StyleSheet, View } from 'react-native';
import { label } from '../../foundation/look/formStyles';
import { Field } from '../../foundation/kit/Field';
import { SideBySide } from '../../foundation/kit/SideBySide';
import { TabPills } from '../../foundation/kit/TabPills';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { useWordRoom } from '../../foundation/look/useWordRoom';
import { readDay } from '../../foundation/texts/typedInput';
import type { PurchaseInit } from '../purchaseRecords';
import { SupplierPanel } from '../suppliers/SupplierPanel';
import { type EnteredBill, linesForBillKind, type PurchaseBillEntries } from './enteredBill';
import { useToday } from '../../foundation/data/useToday';
import { shiftDay } from '../../foundation/texts/time';

type Props = {
  bill: EnteredBill;
  init: PurchaseInit | null;
  onEnter: (entries: PurchaseBillEntries) => void;
  onSupplier: () => void;
};

/** The fields above a bill's lines: kind of bill, supplier, numbers and date. */
export function BillHead({ bill, init, onEnter, onSupplier }: Props) {
  const { nonGst, taxMode, lines, purchaseId, voucherNo, supplierBillNo, date } = bill;
  const today = useToday();
  return (
    <>
      <TabPills
        tabs={[
          { key: 'gst', text: 'GST Bill' },
          { key: 'none', text: 'Non-GST Bill' },
        ]}
        value={nonGst ? 'none' : 'gst'}
        onChange={(key) => {
          const isNone = key === 'none';
          if (isNone !== nonGst) onEnter({ nonGst: isNone, lines: linesForBillKind(lines, isNone, init) });
        }}
      />
      {!nonGst && (
        <View style={styles.rates}>
          <Text style={styles.hint}>Rates on the bill are</Text>
          <TabPills
            tabs={[
              { key: 'without', text: 'Before GST' },
              { key: 'with', text: 'Including GST' },
            ]}
            value={taxMode}
            onChange={(mode) => onEnter({ taxMode: mode })}
          />
        </View>
      )}
      <SupplierPanel
        name={bill.supplierName}
        party={bill.party}
        scannedName={bill.scanSupplier?.name}
        onPress={onSupplier}
      />
      <SideBySide>
        <Field
          label="Our Bill No"
          value={voucherNo}
          onChange={(text) => onEnter({ voucherNo: text })}
          onBlur={() => {
            // A new bill without a number gets the next one.
            if (!purchaseId && !voucherNo.trim()) onEnter({ voucherNo: undefined });
          }}
          placeholder="PUR-101"
        />
        <Field
          label="Supplier Bill No"
          value={supplierBillNo}
          onChange={(text) => onEnter({ supplierBillNo: text })}
          placeholder="On their bill"
          autoCapitalize="characters"
        />
      </SideBySide>
      <View style={styles.date}>
        <Text style={label}>Bill Date</Text>
        <View style={[styles.pair, styles.days]}>
          <TabPills
            tabs={[
              { key: today, text: 'Today' },
              { key: shiftDay(today, -1), text: 'Yesterday' },
            ]}
            value={date}
            onChange={(day) => onEnter({ date: day })}
          />
          <View style={[styles.half, useWordRoom()]}>
            <Field
              bare
              label="Bill Date"
              value={date}
              onChange={(text) => onEnter({ date: text })}
              reads={readDay}
              placeholder="YYYY-MM-DD"
            />
          </View>
        </View>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  rates: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
  hint: { ...type.textSmall, color: colors.textSecondary },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  date: { gap: 6 },
  days: { flexWrap: 'wrap', alignItems: 'center' },
});
