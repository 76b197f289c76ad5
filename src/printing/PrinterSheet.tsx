import { useEffect } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { BigButton } from '../foundation/kit/BigButton';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { OptionRow } from '../foundation/kit/OptionRow';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { colors, SCREEN_X, spacing, type } from '../foundation/look/tokens';
import { loadSavedPrinter, usePrinterLink } from './labelPrinter';
import type { LabelRoll } from './labelRolls';
import { LinkInfoLine, PairedPrinter } from './PairedPrinter';
import { RollSettings } from './RollSettings';
import { usePrinterSheet } from './usePrinterSheet';

type Props = { visible: boolean; roll: LabelRoll; onClose: () => void };

/** Pairs the phone with its label printer, and adjusts the printer to its label roll. */
export function PrinterSheet({ visible, roll, onClose }: Props) {
  const { printer } = usePrinterLink();
  const { scanning, found, linking, testing, scan, connect, askForTest } = usePrinterSheet(roll);
  useEffect(() => void loadSavedPrinter(), []);
  return (
    <BottomSheet visible={visible} onClose={onClose}>
      <SheetHeader title="Label Printer" onClose={onClose} />
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        {printer ? (
          <PairedPrinter printer={printer} onConnect={() => void connect(printer)} />
        ) : (
          <Text style={styles.hint}>
            Switch the printer on, then scan. Pick it from the list once — the app remembers it.
          </Text>
        )}
        {printer ? (
          <SoftButton
            icon="search"
            text={scanning ? 'Scanning…' : 'Scan for another printer'}
            busy={scanning}
            onPress={() => void scan()}
          />
        ) : (
          <BigButton
            icon="search"
            text="Scan for printers"
            busy={scanning}
            busyText="Scanning…"
            onPress={() => void scan()}
          />
        )}
        {found.map((one) => (
          <OptionRow
            key={one.id}
            icon="bluetooth"
            label={`Connect ${one.name}`}
            hint={one.signal === null ? undefined : `${one.signal} dBm`}
            on={false}
            busy={linking === one.id}
            // Only one printer can be connected at a time.
            onPress={() => !linking && void connect(one)}
          />
        ))}
        <LinkInfoLine />
        <RollSettings />
        <View style={styles.test}>
          <Text style={styles.hint}>Only needed to test roll alignment or darkness.</Text>
          <BigButton
            icon="printer"
            text={`Test print (1 label on ${roll.size} mm)`}
            busy={testing}
            disabled={!printer}
            onPress={askForTest}
          />
        </View>
      </ScrollView>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: spacing.lg, paddingHorizontal: SCREEN_X, paddingVertical: spacing.lg },
  hint: { ...type.textSmall, color: colors.textMuted },
  test: { gap: spacing.sm },
});
