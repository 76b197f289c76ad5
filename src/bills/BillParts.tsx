import { StyleSheet, View } from 'react-native';
import { centeredColumn } from '../foundation/look/formStyles';
import { Hint } from '../foundation/kit/Hint';
import { type FeatherName, Icon } from '../foundation/kit/Icon';
import { Panel } from '../foundation/kit/Panel';
import { Text } from '../foundation/kit/Text';
import { colors, SCREEN_X, SECTION_Y, tabularDigits, type } from '../foundation/look/tokens';

type PersonProps = {
  title: string;
  name: string;
  /** Phone number, GST number and the like. Entries with an empty text are not shown. */
  contacts: { icon?: FeatherName; text: string; tone?: string }[];
};

/** The customer or supplier of a bill. */
export const BillPartyPanel = ({ title, name, contacts }: PersonProps) => (
  <Panel title={title}>
    <Text style={styles.person}>{name}</Text>
    <View style={styles.contacts}>
      {contacts.map(
        ({ icon, text, tone = colors.textMuted }) =>
          !!text && (
            <View key={text} style={styles.contact}>
              {icon && <Icon name={icon} size={13} color={tone} />}
              <Text style={[styles.note, { color: tone }]}>{text}</Text>
            </View>
          ),
      )}
    </View>
  </Panel>
);

type LinesProps = {
  /** Column titles after "Item". */
  heads: string[];
  lines: { name: string; quality: string; cells: string[] }[];
};

/** What was sold or bought, line by line. The last column holds the amounts. */
export const BillItemsPanel = ({ heads, lines }: LinesProps) => (
  <Panel title={`ITEMS (${lines.length})`}>
    <View style={styles.line}>
      <Text style={[styles.head, styles.goods]}>Item</Text>
      {heads.map((head, column) => (
        <Text
          key={head}
          style={[
            styles.head,
            styles.cell,
            column === 0 && styles.centred,
            column === heads.length - 1 && styles.last,
          ]}
        >
          {head}
        </Text>
      ))}
    </View>
    {lines.map(({ name, quality, cells }, nth) => (
      // The index is the key, because the same goods may be on a bill twice.
      // oxlint-disable-next-line react/no-array-index-key
      <View key={nth} style={[styles.line, styles.next]}>
        <View style={styles.goods}>
          <Text style={styles.name}>{name}</Text>
          {!!quality && <Hint text={quality} />}
        </View>
        {cells.map((cell, column) => (
          <Text
            key={heads[column]}
            style={[
              styles.figure,
              styles.cell,
              column === 0 && styles.centred,
              column === heads.length - 1 && [styles.last, styles.amount],
            ]}
          >
            {cell}
          </Text>
        ))}
      </View>
    ))}
  </Panel>
);

export const billContentStyle = {
  ...centeredColumn(840),
  gap: SECTION_Y,
  padding: SCREEN_X,
} as const;

const styles = StyleSheet.create({
  person: { ...type.title, color: colors.text },
  contacts: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 16, rowGap: 4, marginTop: 2 },
  contact: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  note: { ...type.label, color: colors.textMuted },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingVertical: 8 },
  next: { borderTopWidth: 1, borderTopColor: colors.borderLight },
  head: { ...type.tag, color: colors.textMuted },
  goods: { flex: 2 },
  name: { ...type.name, color: colors.text },
  cell: { flex: 1, textAlign: 'right' },
  centred: { textAlign: 'center' },
  figure: { ...tabularDigits, ...type.textSmall, color: colors.text },
  last: { flex: 1.2 },
  amount: type.strong,
});
