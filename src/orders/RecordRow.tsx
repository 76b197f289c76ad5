import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { Text } from '../foundation/kit/Text';
import { openTelephone } from '../foundation/links/outsideLinks';
import { dotted } from '../foundation/texts/text';
import { colors, type } from '../foundation/look/tokens';

type Props = {
  title: string;
  amount?: string;
  /** Stands below the amount. */
  side?: ReactNode;
  /** Lines below the title. */
  children?: ReactNode;
};

/** An order, a payment or a customer in a list: what it is on the left, the money on the right. */
export const RecordRow = ({ title, amount, side, children }: Props) => (
  <View style={styles.row}>
    <View style={styles.texts}>
      <Text style={styles.title}>{title}</Text>
      {children}
    </View>
    <View style={styles.right}>
      {!!amount && <Text style={styles.amount}>{amount}</Text>}
      {side}
    </View>
  </View>
);

type LineProps = {
  /** Joined by dots; what is empty is left out. */
  of: (string | false | undefined)[];
  /** The colour of a line that says how something stands. */
  tone?: string;
};

export function RecordLine({ of, tone }: LineProps) {
  const text = dotted(...of);
  return (
    !!text && (
      <Text numberOfLines={3} style={[styles.line, !!tone && [styles.toned, { color: tone }]]}>
        {text}
      </Text>
    )
  );
}

/** Nothing for somebody whose number is not known. */
export const CallButton = ({ name, mobile }: { name: string; mobile: string }) =>
  !!mobile && (
    <IconButton
      icon="phone"
      label={`Call ${name}`}
      color={colors.success}
      background={colors.successSoft}
      onPress={() => void openTelephone(mobile)}
    />
  );

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12, paddingVertical: 12 },
  texts: { flex: 1, gap: 2 },
  title: { ...type.name, color: colors.text },
  line: { ...type.label, color: colors.textMuted },
  toned: type.tag,
  right: { alignItems: 'flex-end', gap: 8 },
  amount: { ...type.amount, color: colors.text },
});
