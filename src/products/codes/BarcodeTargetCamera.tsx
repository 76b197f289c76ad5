import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { CodeCamera, type CodeKind } from '../../platform/Camera';
import { ScanGate } from '../../scanner/scanGate';
import type { BarcodeTarget } from './boundCodes';

type Props = {
  target: BarcodeTarget;
  /** A code is being saved. Codes that are seen meanwhile are ignored. */
  busy: boolean;
  onCode: (code: string) => void;
  onCancel: () => void;
};

/** Leaves out `itf14`, the barcode of shipping cartons. */
const KINDS: CodeKind[] = ['ean13', 'ean8', 'upc_a', 'upc_e', 'code128', 'code39', 'qr'];

/** Scans the barcode for one pack, grade or product. A code that stays in view is reported once. */
export function BarcodeTargetCamera({ target, busy, onCode, onCancel }: Props) {
  const [torch, setTorch] = useState(false);
  const [gate] = useState(() => new ScanGate());

  function handleCode(data: string): void {
    const code = data.trim();
    if (!code || !gate.poll(code) || busy) return;
    gate.take(code);
    onCode(code);
  }

  return (
    <View style={styles.box}>
      <CodeCamera kinds={KINDS} torch={torch} onCode={handleCode} style={StyleSheet.absoluteFill} />
      <View style={styles.badge}>
        <Text numberOfLines={1} style={styles.label}>
          🎯 Scanning: {target.label}
        </Text>
        {!!target.note && <Text style={styles.note}>{target.note}</Text>}
      </View>
      <View style={styles.frame} />
      <View style={styles.foot}>
        <SoftButton
          icon={torch ? 'zap' : 'zap-off'}
          text="Torch"
          color={torch ? colors.text : colors.white}
          background={torch ? colors.warningLine : colors.shade}
          onPress={() => setTorch(!torch)}
        />
        <Text style={styles.hint}>Point camera at pack barcode</Text>
        <SoftButton
          icon="x"
          text="Cancel"
          color={colors.white}
          background={colors.shade}
          onPress={onCancel}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { minHeight: 240, justifyContent: 'space-between', overflow: 'hidden', backgroundColor: colors.night },
  badge: { pointerEvents: 'none', paddingHorizontal: 12, paddingVertical: 7, backgroundColor: colors.shade },
  label: { ...type.button, color: colors.white },
  note: { ...type.label, color: colors.textOnDark },
  frame: {
    pointerEvents: 'none',
    alignSelf: 'center',
    width: 240,
    height: 92,
    borderRadius: radius.sm,
    borderWidth: 3,
    borderColor: colors.white,
  },
  foot: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 10 },
  hint: { flex: 1, ...type.label, textAlign: 'center', color: colors.white },
});
