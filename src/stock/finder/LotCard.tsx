import { ScrollView, StyleSheet, View } from 'react-native';
import { centeredColumn } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { Panel } from '../../foundation/kit/Panel';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { plainQty } from '../godownRows';
import { FoundFigures } from './FoundFigures';
import { FoundPicture } from './FoundPicture';
import { lotFacts, type Tone } from './lotFacts';
import type { Lot } from './lots';
import { useToday } from '../../foundation/data/useToday';

type Props = {
  lot: Lot;
  picture: string | null | undefined;
  /** How much of the grade can be sold. Undefined if the phone's catalogue does not have the grade. */
  sellable?: number;
  canCount: boolean;
  onCount: () => void;
  onProduct: () => void;
  /** Closes the card, so that the next code can be scanned. */
  onNext: () => void;
};

const TONES: Record<Tone, string> = { good: colors.successStrong, soon: colors.warning, bad: colors.danger };

export function LotCard({ lot, picture, sellable, canCount, onCount, onProduct, onNext }: Props) {
  const { product_name, quality_name, code, isVoid, stock, unit } = lot;
  const hasGrade = quality_name.toLowerCase() !== product_name.toLowerCase();
  const differs = sellable !== undefined && Math.abs(sellable - stock) > 0.001;
  return (
    <PageSheet
      title={product_name}
      subtitle={hasGrade ? quality_name : undefined}
      onBack={onNext}
      foot={
        <View style={styles.buttons}>
          {canCount && (
            <SoftButton icon="edit-3" text="Adjust Stock" style={styles.count} onPress={onCount} />
          )}
          <BigButton icon="maximize" text="Scan Next" style={styles.next} onPress={onNext} />
        </View>
      }
    >
      <ScrollView contentContainerStyle={styles.content}>
        <FoundPicture url={picture} />
        <FoundFigures
          left={{
            title: 'Batch',
            text: code,
            hint: isVoid ? 'Purchase bill deleted' : 'On purchase bill',
            color: isVoid ? colors.danger : colors.successStrong,
          }}
          right={{
            title: 'In Stock Now',
            text: plainQty(stock),
            hint: differs ? `${unit} · ${plainQty(sellable)} sellable` : unit,
          }}
        />
        <Panel>
          {lotFacts(lot, useToday()).map(({ name, text, tone }) => (
            <View key={name} style={styles.fact}>
              <Text style={styles.name}>{name}</Text>
              <Text style={[styles.text, !!tone && { color: TONES[tone] }]}>{text}</Text>
            </View>
          ))}
        </Panel>
        <SoftButton
          icon="shopping-bag"
          text="Product details, rates and packs"
          style={styles.product}
          onPress={onProduct}
        />
      </ScrollView>
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  content: { ...centeredColumn(640), gap: 12, padding: SCREEN_X },
  buttons: { flexDirection: 'row', gap: 10 },
  count: { height: 56, borderRadius: radius.sm },
  next: { flex: 1 },
  product: { height: 50, borderRadius: radius.sm },
  fact: { flexDirection: 'row', gap: 12, paddingVertical: 7 },
  name: { width: '34%', ...type.textSmall, lineHeight: 20, color: colors.textMuted },
  text: { flex: 1, ...type.name, color: colors.text },
});
