import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { Text } from '../foundation/kit/Text';
import { openTelephone } from '../foundation/links/outsideLinks';
import { joinWithDots } from '../foundation/texts/text';
import { colors, type } from '../foundation/look/tokens';

type Props = {
  title: string;
  amount?: string;
  /** Shown below the amount. */
  side?: ReactNode;
  /** Lines shown below the title. */
  children?: ReactNode;
};

/** A list row for an order, payment or customer: description on the left, amount on the right. */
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
  /** The parts of the line, joined by dots. Empty parts are left out. */
  of: (string | false | undefined)[];
  /** Text colour, for a line that shows a status. */
  tone?: string;
};

export function RecordLine({ of, tone }: LineProps) {
  const text = joinWithDots(...of);
  return (
    !!text && (
      <Text numberOfLines={3} style={[styles.line, !!tone && [styles.toned, { color: tone }]]}>
        {text}
      </Text>
    )
  );
}

/** Renders nothing if the phone number is unknown. */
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
