import { StyleSheet, View } from 'react-native';
import { Hint } from '../foundation/kit/Hint';
import { IconDisc } from '../foundation/kit/IconDisc';
import { SideBySide } from '../foundation/kit/SideBySide';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { colors, radius, spacing, type } from '../foundation/look/tokens';
import {
  disconnectPrinter,
  forgetPrinter,
  type PrinterLinkStatus,
  type SavedPrinter,
  usePrinterLink,
} from './labelPrinter';

const isLinked = (status: PrinterLinkStatus): boolean => status === 'connected' || status === 'printing';

const STATUS: Record<PrinterLinkStatus, { text: string; color: string }> = {
  connected: { text: 'Connected', color: colors.successStrong },
  printing: { text: 'Printing…', color: colors.successStrong },
  connecting: { text: 'Connecting…', color: colors.warningInk },
  disconnected: { text: 'Not connected', color: colors.textMuted },
};

/** Technical details of the Bluetooth connection, which help to find out why printing is slow. */
export function LinkInfoLine() {
  const { status, printer, packetSize, lastJob } = usePrinterLink();
  if (!isLinked(status)) return null;
  const writes = printer?.withoutResponse ? 'no-ack writes' : 'acked writes';
  const kilobytes = (lastJob?.bytes ?? 0) / 1024;
  const speed = lastJob?.ms
    ? ` · last job ${(kilobytes / (lastJob.ms / 1000)).toFixed(1)} KB/s (${Math.round(kilobytes)} KB)`
    : '';
  return <Hint text={`Link: MTU ${packetSize} · ${writes}${speed}`} />;
}

type Props = { printer: SavedPrinter; onConnect: () => void };

/** The label printer that the phone remembers, and whether it is connected. */
export function PairedPrinter({ printer, onConnect }: Props) {
  const { status } = usePrinterLink();
  const { text, color } = STATUS[status];
  return (
    <View style={styles.card}>
      <View style={styles.top}>
        <IconDisc icon="printer" size={44} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>
            {printer.name}
          </Text>
          <Text style={[styles.status, { color }]}>{text}</Text>
        </View>
      </View>
      <SideBySide>
        {isLinked(status) ? (
          <SoftButton icon="bluetooth" text="Disconnect" onPress={() => void disconnectPrinter()} />
        ) : (
          <SoftButton icon="bluetooth" text="Connect" busy={status === 'connecting'} onPress={onConnect} />
        )}
        <SoftButton
          icon="trash-2"
          text="Forget"
          label={`Forget ${printer.name}`}
          color={colors.danger}
          background={colors.dangerSoft}
          onPress={() => void forgetPrinter()}
        />
      </SideBySide>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: spacing.md, padding: 14, borderRadius: radius.sm, backgroundColor: colors.surfaceSoft },
  top: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  texts: { flex: 1, gap: 2 },
  name: { ...type.heading, color: colors.text },
  status: type.labelStrong,
});
