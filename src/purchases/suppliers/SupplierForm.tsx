import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SHOP_STATE } from '../../foundation/config';
import { column } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { Field } from '../../foundation/kit/Field';
import { ROSE } from '../../foundation/kit/kitColors';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { lastTen, typedMobile } from '../../foundation/texts/mobile';
import { useNewestWins } from '../../foundation/data/newestWins';
import { reasonOf } from '../../foundation/requests/failures';
import { colors, fonts, SCREEN_X } from '../../foundation/look/tokens';
import { useOneAtATime } from '../../foundation/turns/useOneAtATime';
import { haptics } from '../../platform/haptics';
import { type PurchaseParty, SUPPLIER_ID_OFFSET } from '../purchaseRecords';
import { createSupplier, verifySupplierGstin } from '../purchasesClient';
import { gstCodeOf } from './supplyState';

export type SupplierTexts = Record<'gstin' | 'name' | 'mobile' | 'city' | 'address', string>;

type Props = {
  texts: SupplierTexts;
  onChange: (change: (now: SupplierTexts) => SupplierTexts) => void;
  /** Whoever is known already, customers too. */
  parties: PurchaseParty[];
  isScanned: boolean;
  /** Goes to the list of known ones. */
  onList: () => void;
  onPick: (party: PurchaseParty) => void;
  onCreated: (party: PurchaseParty) => void;
};

const GSTIN_LENGTH = 15;
const MOBILE_LENGTH = 10;
const EXAMPLE = `${gstCodeOf(SHOP_STATE)}AAPFU0939F1ZV`;

export const useSavingSupplier = () => useOneAtATime('new supplier');

const typedGstin = (text: string): string => text.toUpperCase().replace(/\s/g, '').slice(0, GSTIN_LENGTH);

/** What keeps a supplier from being saved. */
function faultOf({ name, gstin, mobile }: SupplierTexts): string {
  if (!name.trim()) return 'Supplier name is needed';
  if (gstin && gstin.length !== GSTIN_LENGTH) return 'GSTIN has 15 characters';
  if (mobile && mobile.length !== MOBILE_LENGTH) return 'Mobile has 10 digits';
  return '';
}

const isKnownAs =
  ({ gstin, mobile }: SupplierTexts) =>
  (party: PurchaseParty): boolean =>
    (!!gstin && party.gstin.trim().toUpperCase() === gstin) || (!!mobile && lastTen(party.mobile) === mobile);

const foundText = (status: string): string => `GSTIN ${status || 'found'}`;

/** Adds a supplier, unless somebody with this GST number or mobile is known. */
export function SupplierForm({ texts, onChange, parties, isScanned, onList, onPick, onCreated }: Props) {
  const [note, setNote] = useState({ text: '', isGood: false });
  const [checking, setChecking] = useState(false);
  const checks = useNewestWins();
  const saving = useSavingSupplier();
  const tell = (text: string, isGood = false): void => setNote({ text, isGood });
  const put = (change: Partial<SupplierTexts>): void => onChange((now) => ({ ...now, ...change }));

  async function check(): Promise<void> {
    if (texts.gstin.length !== GSTIN_LENGTH) return tell(`GSTIN has 15 characters, e.g. ${EXAMPLE}`);
    const isNewest = checks.ask();
    setChecking(true);
    try {
      const found = await verifySupplierGstin(texts.gstin);
      if (!isNewest()) return;
      onChange((now) => ({
        ...now,
        name: now.name.trim() || found.tradeName || found.legalName,
        city: now.city.trim() || found.city,
        address: now.address.trim() || found.address,
      }));
      tell(foundText(found.status), true);
      haptics.success();
    } catch (error) {
      if (!isNewest()) return;
      tell(reasonOf(error, 'Could not check the GSTIN — you can still save'));
    }
    setChecking(false);
  }

  async function save(): Promise<void> {
    const fault = faultOf(texts);
    if (fault) return tell(fault);
    const known = parties.find(isKnownAs(texts));
    if (known) return onPick(known);
    const { gstin, mobile } = texts;
    const [name, city, address] = [texts.name.trim(), texts.city.trim(), texts.address.trim()];
    try {
      const id = await createSupplier({ name, mobile, city, gst_no: gstin, address });
      haptics.success();
      onCreated({
        id: id + SUPPLIER_ID_OFFSET,
        name,
        mobile,
        city,
        gstin,
        state: '',
        balance: 0,
        isSupplier: true,
      });
    } catch (error) {
      haptics.error();
      tell(reasonOf(error, 'Could not save the supplier'));
    }
  }

  return (
    <ScrollView contentContainerStyle={styles.form} keyboardShouldPersistTaps="handled">
      {isScanned && (
        <Text style={styles.hint}>From the scanned bill — this supplier is not on your list yet.</Text>
      )}
      <View style={styles.line}>
        <View style={styles.wide}>
          <Field
            label="GSTIN"
            value={texts.gstin}
            onChange={(text) => {
              // An answer to the former number would fill in somebody else.
              checks.drop();
              setChecking(false);
              put({ gstin: typedGstin(text) });
            }}
            placeholder="15 characters (optional)"
            autoCapitalize="characters"
            autoCorrect={false}
          />
        </View>
        <SoftButton
          icon="check-circle"
          text="Check"
          label="Check GSTIN"
          busy={checking}
          style={styles.check}
          onPress={() => void check()}
        />
      </View>
      <Field
        autoFocus={!isScanned}
        label="Supplier Name"
        value={texts.name}
        onChange={(name) => put({ name })}
        placeholder="Business or person"
      />
      <Field
        label="Mobile"
        value={texts.mobile}
        onChange={(text) => put({ mobile: typedMobile(text) })}
        placeholder="10 digits"
        keyboardType="phone-pad"
      />
      <Field label="City" value={texts.city} onChange={(city) => put({ city })} placeholder="City / mandi" />
      <Field
        multiline
        label="Address"
        value={texts.address}
        onChange={(address) => put({ address })}
        placeholder="Shop address"
      />
      {!!note.text && (
        <Text
          accessibilityRole="alert"
          style={[styles.note, { color: note.isGood ? colors.successStrong : ROSE }]}
        >
          {note.text}
        </Text>
      )}
      <BigButton text="Save & Select" busy={saving.running} onPress={() => void saving.start(save)} />
      {isScanned && <SoftButton icon="list" text="Pick from my suppliers instead" onPress={onList} />}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  form: { ...column(640), gap: 14, padding: SCREEN_X },
  hint: { fontFamily: fonts.bodyMedium, fontSize: 13, lineHeight: 19, color: colors.textSecondary },
  line: { flexDirection: 'row', alignItems: 'flex-end', gap: 10 },
  wide: { flex: 1 },
  check: { height: 44, borderRadius: 10 },
  note: { fontFamily: fonts.bodySemi, fontSize: 13, lineHeight: 19 },
});
