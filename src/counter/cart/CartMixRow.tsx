import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { showQuestionAlert } from '../../foundation/alerts/alertStore';
import { Dialog } from '../../foundation/kit/Dialog';
import { RemoveButton } from '../../foundation/kit/RemoveButton';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { cartWeightLabel, rupees } from '../../foundation/texts/amounts';
import type { CartLine } from '../../foundation/records/saleRecords';
import { responsiveImageSize } from '../../foundation/look/tablet';
import { colors, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { mixBoxCount } from '../../catalogue/pricing';
import { BoxCountForm } from '../mixBox/BoxCountForm';
import { BoxStepper } from '../mixBox/BoxStepper';
import { boxWord, mixSummary, piecesInBox } from '../mixBox/mixRules';
import { cartRowStyles } from './cartRowStyles';
import { posActions } from './cartStore';

type Props = {
  mixId: string;
  /** The box's lines. Each has the pieces of its sweet for all boxes together. */
  lines: CartLine[];
  onEdit: (mixId: string, lines: CartLine[]) => void;
};

const sum = (lines: CartLine[], field: 'qty' | 'grams' | 'amount'): number =>
  lines.reduce((total, line) => total + line[field], 0);

/** One mix box of the bill. A tap opens it in the builder. */
export function CartMixRow({ mixId, lines, onEdit }: Props) {
  const [popup, setPopup] = useState(false);
  const name = lines[0]?.mix_name || 'Mix Sweets';
  const boxes = mixBoxCount(lines[0]);
  const perBox = piecesInBox(lines);
  const grams = sum(lines, 'grams');
  const amount = sum(lines, 'amount');
  const boxPrice = `${rupees(amount / boxes)}/box`;

  const handlePlus = (): void => posActions.adjustMixBoxes(mixId, 1);
  function handleMinus(): void {
    if (boxes > 1) return posActions.adjustMixBoxes(mixId, -1);
    showQuestionAlert('Remove Mix Box', `"${name}" cart se hataein?`, [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Remove', style: 'destructive', onPress: () => posActions.removeMix(mixId) },
    ]);
  }
  const openBoxPopup = (): void => setPopup(true);
  const handleSaveBoxes = (count: number): void => posActions.adjustMixBoxes(mixId, count, true);

  return (
    <>
      <Pressable
        accessible={false}
        onPress={() => onEdit(mixId, lines)}
        style={({ pressed }) => [cartRowStyles.row, styles.card, pressed && { opacity: 0.8 }]}
      >
        <View style={cartRowStyles.main}>
          <Pictures lines={lines} />
          <View style={cartRowStyles.texts}>
            <View style={cartRowStyles.line}>
              <Text numberOfLines={1} style={cartRowStyles.name}>
                {name}
              </Text>
              <Text style={cartRowStyles.amount}>{rupees(amount)}</Text>
            </View>
            <Text style={cartRowStyles.sub}>
              {boxes > 1 ? (
                <>
                  <Text style={styles.boxes}>{`${boxes} boxes · `}</Text>
                  {`${perBox} pcs/box (${sum(lines, 'qty')} pcs total) · ${cartWeightLabel(grams)} · ${boxPrice}`}
                </>
              ) : (
                `${perBox} pcs/box · ${cartWeightLabel(grams)}`
              )}
            </Text>
            <Text numberOfLines={2} style={cartRowStyles.sub}>
              {mixSummary(lines)}
            </Text>
          </View>
        </View>
        <View style={styles.actions}>
          <SoftButton
            icon="edit-2"
            text="Edit box"
            label={`Edit ${name}`}
            onPress={() => onEdit(mixId, lines)}
          />
          <RemoveButton
            label={`Take ${name} out`}
            size={40}
            iconSize={16}
            onPress={() => {
              haptics.light();
              posActions.removeMix(mixId);
            }}
          />
          <View style={styles.gap} />
          <BoxStepper
            boxes={boxes}
            what={`box of ${name}`}
            removes={boxes <= 1}
            onStep={(by) => (by > 0 ? handlePlus() : handleMinus())}
            onType={openBoxPopup}
          />
        </View>
      </Pressable>
      {/* Outside the card, because a tap in the dialog would also press the card around it. */}
      <Dialog visible={popup} onClose={() => setPopup(false)}>
        <BoxCountForm
          title="Multiple Boxes"
          subtitle={`${name} · ${perBox} pcs/box · ${boxPrice}`}
          boxes={boxes}
          chipLabel={(count) => `${count} ${boxWord(count)}`}
          preview={(count) => [
            ['Total Pieces:', `${count * perBox} pcs (${count} × ${perBox})`],
            ['Total Weight:', cartWeightLabel(count * Math.round(grams / boxes))],
            ['Total Amount:', rupees((count * amount) / boxes)],
          ]}
          submitLabel={(count) => `Set ${count} ${count === 1 ? 'Box' : 'Boxes'}`}
          onClose={() => setPopup(false)}
          onSet={handleSaveBoxes}
        />
      </Dialog>
    </>
  );
}

/** Up to three of the sweets, laid over each other. */
function Pictures({ lines }: { lines: CartLine[] }) {
  const shown = lines.filter(({ image_url }) => image_url).slice(0, 3);
  if (!shown.length) return <ProductPicture of={{ image_url: null }} fallback="🍬" size={52} />;
  return (
    <View style={styles.stack}>
      {shown.map((line, index) => (
        <ProductPicture
          key={line.line_id}
          of={line}
          size={40}
          style={[styles.stacked, { left: index * STEP, top: index * STEP, zIndex: shown.length - index }]}
        />
      ))}
    </View>
  );
}

/** Offset from one picture to the next. */
const STEP = responsiveImageSize(7);

const styles = StyleSheet.create({
  card: { flexDirection: 'column', alignItems: 'stretch' },
  boxes: { ...type.strong, color: colors.primary },
  actions: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  gap: { flex: 1 },
  stack: { width: responsiveImageSize(54), height: responsiveImageSize(54), alignSelf: 'flex-start' },
  stacked: { position: 'absolute', borderWidth: 1.5, borderColor: colors.surface },
});
