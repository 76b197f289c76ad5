import type { ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { dateLabel } from '../../foundation/texts/time';
import { colors, SECTION_Y, type } from '../../foundation/look/tokens';
import type { Party } from '../partyRecords';

type FactTexts = Record<string, string>;

const factsOf = (party: Party): Record<string, FactTexts> =>
  party.partyType === 'supplier'
    ? {
        'Supplier Information': {
          Name: party.name,
          Mobile: party.mobile,
          City: party.city,
          'GST No': party.gstin,
          Address: party.address,
          Notes: party.notes,
        },
        'Account Summary': {
          'Total Purchases': rupees(party.totalSpent),
          'Current Balance (Payable)': rupees(party.creditBalance),
        },
      }
    : {
        Identity: {
          Name: party.name,
          Mobile: party.mobile,
          WhatsApp: party.whatsapp,
          City: party.city,
          Address: party.address,
          Pincode: party.pincode,
          State: party.state,
        },
        'Business & Terms': {
          GSTIN: party.gstin,
          Segment: party.segment,
          'Customer type': party.customerType,
          'Credit limit': rupees(party.creditLimit),
          'Credit grace': `${party.creditGraceDays} days`,
          'Opening balance date': dateLabel(party.openingBalDate),
        },
        'Personal & Notes': {
          'Date of birth': dateLabel(party.dob),
          Anniversary: dateLabel(party.anniversaryDate),
          Notes: party.notes,
        },
      };

/** Panels with everything on record about a party. */
export const partyDetailItems = (party: Party): ReactElement[] =>
  Object.entries(factsOf(party)).map(([title, facts]) => (
    <FactsPanel key={title} title={title} facts={facts} />
  ));

export const FactsPanel = ({ title, facts }: { title: string; facts: FactTexts }) => (
  <Panel title={title} style={styles.panel}>
    {Object.entries(facts).map(([name, value]) => (
      <View key={name} style={styles.row}>
        <Text style={styles.name}>{name}</Text>
        <Text numberOfLines={2} style={styles.value}>
          {value || '—'}
        </Text>
      </View>
    ))}
  </Panel>
);

const styles = StyleSheet.create({
  panel: { marginTop: SECTION_Y },
  row: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    gap: 16,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderTopColor: colors.borderLight,
  },
  name: { ...type.textSmall, color: colors.textMuted },
  value: { flex: 1, ...type.labelStrong, textAlign: 'right', color: colors.text },
});
