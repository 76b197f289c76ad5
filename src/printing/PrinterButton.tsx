import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { colors, radius, spacing, type } from '../foundation/look/tokens';
import { type PrinterLink, usePrinterLink } from './labelPrinter';

export type PrinterStatus = { text: string; color: string };

function shortStatus({ status, printer }: PrinterLink): PrinterStatus {
  if (status === 'connecting') return { text: 'Connecting…', color: colors.warning };
  if (status === 'printing') return { text: 'Printing…', color: colors.success };
  if (status === 'connected') return { text: printer?.name || 'Printer', color: colors.success };
  return { text: printer ? `${printer.name} · not connected` : 'No printer paired', color: colors.textFaint };
}

type Props = {
  /** Returns the text and the colour of the dot. By default, they show the state of the connection. */
  statusOf?: (link: PrinterLink) => PrinterStatus;
  onPress: () => void;
};

/** Shows the state of the label printer and opens its sheet. */
export function PrinterButton({ statusOf = shortStatus, onPress }: Props) {
  const { text, color } = statusOf(usePrinterLink());
  return (
    <Pressable accessibilityRole="button" onPress={onPress} style={[printerBox, styles.wide]}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <Text numberOfLines={2} style={styles.name}>
        {text}
      </Text>
      <Icon name="chevron-right" size={16} color={colors.textFaint} />
    </Pressable>
  );
}

/** The style of two boxes that stand side by side: one for the printer and one for its roll. */
export const { printerBox } = StyleSheet.create({
  printerBox: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: 42,
    paddingVertical: 3,
    paddingHorizontal: spacing.md,
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceMuted,
  },
});

const styles = StyleSheet.create({
  wide: { flex: 1 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  name: { flexShrink: 1, ...type.name, color: colors.text },
});
