import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../../foundation/kit/IconButton';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { SheetButtons } from '../../foundation/kit/SheetButtons';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { normalizeBarcode, readBarcode } from '../../foundation/texts/typedInput';
import type { BarcodeTarget } from './boundCodes';

type Props = {
  target: BarcodeTarget;
  busy: boolean;
  /** Called with an empty string to remove the code. */
  onSave: (code: string) => void;
  onCamera: () => void;
  onCancel: () => void;
};

/** Form to type a barcode, for labels that the camera cannot read. */
export function BarcodeForm({ target, busy, onSave, onCamera, onCancel }: Props) {
  const [code, setCode] = useState(target.code);
  return (
    <View style={styles.box}>
      <Text style={styles.title}>✏️ Enter Barcode for: {target.label}</Text>
      <NumberBox
        label="Barcode"
        value={code}
        onChange={setCode}
        reads={readBarcode}
        editable={!busy}
        autoFocus
        autoCapitalize="characters"
        placeholder="Scan or type barcode number…"
        onSubmitEditing={() => onSave(normalizeBarcode(code))}
      >
        {!!code && (
          <IconButton icon="x" label="Clear the code" size={32} disabled={busy} onPress={() => setCode('')} />
        )}
      </NumberBox>
      <SoftButton icon="camera" text="Switch to Camera" disabled={busy} onPress={onCamera} />
      <View style={styles.foot}>
        <SheetButtons
          submitLabel="Save"
          busy={busy}
          onCancel={onCancel}
          onSubmit={() => onSave(normalizeBarcode(code))}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    gap: 10,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 12,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.surfaceSoft,
  },
  title: { ...type.button, color: colors.text },
  foot: { marginHorizontal: -SCREEN_X },
});
