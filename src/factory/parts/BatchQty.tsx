import { StyleSheet, type TextProps } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { colors, evenDigits, fonts } from '../../foundation/look/tokens';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';
import { batchQtyLabel, kgLabel } from './quantityLabels';

type Props = Omit<TextProps, 'children'> & { batch: Pick<FactoryBatch, 'output_qty' | 'scale_factor'> };

/** What a batch is to give, and in small letters what each of its runs does. */
export function BatchQty({ batch: { output_qty, scale_factor }, style, ...text }: Props) {
  const whole = kgLabel(output_qty);
  return (
    <Text {...text} style={[styles.whole, style]}>
      {whole}
      <Text style={styles.runs}>{batchQtyLabel(output_qty, scale_factor).slice(whole.length)}</Text>
    </Text>
  );
}

const styles = StyleSheet.create({
  whole: { ...evenDigits, fontFamily: fonts.displayBold, fontSize: 21, lineHeight: 26, color: colors.text },
  runs: { fontFamily: fonts.bodySemi, fontSize: 12.5, color: colors.textSecondary },
});
