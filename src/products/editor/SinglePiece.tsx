import { StyleSheet, type TextInputProps, View } from 'react-native';
import { label as labelStyle } from '../../foundation/look/formStyles';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { quantityReader } from '../../foundation/kit/QuantityBox';
import { Text } from '../../foundation/kit/Text';
import { useNumberText } from '../../foundation/kit/useNumberText';
import { rupees } from '../../foundation/texts/amounts';
import { type ParsedInput, readAmount, valueOr } from '../../foundation/texts/typedInput';
import { productStyles } from '../productStyles';
import { useProductEditor } from './editorContext';
import { estimatedPackPrice, pieceGrams, piecePriceChange, pieceWeightChange } from './packs';
import type { PackEntry } from './productForm';

/**
 * Fields for the price and the weight of a single piece. Neither is stored itself: a new price changes the pack's
 * packing charge, and a new weight changes its label.
 */
export function SinglePiece({ pack }: { pack: PackEntry }) {
  const { session, state, units } = useProductEditor();
  const { form } = state;
  const price = estimatedPackPrice(form, pack, units);
  const change = (part: Partial<PackEntry>): void => session.updatePack(pack.key, part);
  return (
    <View style={styles.row}>
      <CalculatedField
        label="Single Pcs Price (₹) *"
        value={price ? String(price) : ''}
        onChange={(wanted) => change(piecePriceChange(form, pack, wanted, units))}
        placeholder="e.g. 15"
      />
      <CalculatedField
        label="Weight (gm)"
        value={String(pieceGrams(pack))}
        onChange={(grams) => change(pieceWeightChange(grams))}
        reads={quantityReader('gm')}
        placeholder="25"
      />
      <View style={styles.box}>
        <Text style={labelStyle}>Price / Pc</Text>
        <View style={styles.besideBox}>
          <Text style={productStyles.singlePcsPrice}>{rupees(price)}</Text>
        </View>
      </View>
    </View>
  );
}

type CalculatedFieldProps = Pick<TextInputProps, 'placeholder'> & {
  label: string;
  value: string;
  onChange: (value: number) => void;
  reads?: (text: string) => ParsedInput<number>;
};

/** Field for a calculated number. It keeps the typed text while it has the focus, or while the text is unclear. */
function CalculatedField({ label, value, onChange, reads = readAmount, placeholder }: CalculatedFieldProps) {
  const typed = useNumberText(value, value, reads);
  return (
    <View style={styles.box}>
      <Text style={labelStyle}>{label}</Text>
      <NumberBox
        label={label}
        value={typed.text}
        onChange={(text) => {
          const reading = reads(text);
          typed.type(text);
          if (reading.is !== 'unclear') onChange(valueOr(reading, 0));
        }}
        reads={reads}
        onBlur={typed.onBlur}
        placeholder={placeholder}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 12 },
  box: { flex: 1, gap: 6 },
  besideBox: { height: 46, justifyContent: 'center' },
});
