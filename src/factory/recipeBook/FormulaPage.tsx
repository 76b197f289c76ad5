import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { centeredColumn } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { Hint } from '../../foundation/kit/Hint';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { Panel } from '../../foundation/kit/Panel';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, SCREEN_X, SECTION_Y, type } from '../../foundation/look/tokens';
import { ItemName } from '../parts/ItemName';
import { Segments } from '../parts/Segments';
import { formulaOutput, formulaQty } from './formulaQty';
import type { MakeRecipe } from './makeCatalog';

type Props = {
  visible: boolean;
  recipe: MakeRecipe;
  onMake: (runs: number) => void;
  canMake: boolean;
  onBack: () => void;
};

const RUNS = ['1', '2', '5', '10'] as const;

/** All details of a recipe: its output, cooking method, and ingredients for one or several runs. */
export function FormulaPage({ visible, recipe, onMake, canMake, onBack }: Props) {
  const [chosen, setChosen] = useState<(typeof RUNS)[number]>('1');
  const runs = Number(chosen);
  const { name, quality_name, notes, image, lines, yield_qty, unit } = recipe;
  const output = formulaOutput(recipe, runs);
  return (
    <PageSheet
      visible={visible}
      title={name}
      subtitle={`Standard 1 Run = ${yield_qty} ${unit}`}
      onBack={onBack}
      aside={
        <SoftButton
          icon={canMake ? 'plus-circle' : 'percent'}
          text={canMake ? 'Make' : 'Kitna Lagega'}
          onPress={() => onMake(runs)}
        />
      }
      foot={
        <BigButton
          text={canMake ? `Make This Batch (${output})` : `Kitna Lagega (${output})`}
          color={colors.success}
          onPress={() => onMake(runs)}
        />
      }
    >
      <ScrollView contentContainerStyle={styles.content}>
        <Panel style={styles.card}>
          <View style={styles.head}>
            <ProductPicture of={{ image_url: image }} fallback="🍬" size={64} />
            <View style={styles.words}>
              <Text style={styles.name}>{name}</Text>
              {!!quality_name && <Hint text={`Grade: ${quality_name}`} />}
            </View>
          </View>
          <Text style={styles.caption}>HOW MUCH TO MAKE (BATCH SCALE):</Text>
          <Segments
            options={RUNS.map((many) => ({
              key: many,
              text: `${many}×\n(${formulaOutput(recipe, Number(many))})`,
            }))}
            value={chosen}
            onChange={setChosen}
          />
        </Panel>
        {!!notes && (
          <Panel title="COOKING METHOD / VIDHI">
            <Text style={styles.method}>{notes}</Text>
          </Panel>
        )}
        <Panel title={`REQUIRED RAW MATERIALS (${lines.length})`}>
          <Hint text={`Scaled for ${output} output (${runs}× batch)`} />
          {lines.map((line) => (
            <View key={line.quality_id} style={styles.line}>
              <Text style={styles.bowl}>🥣</Text>
              <ItemName item={line} style={styles.words} />
              <View style={styles.amounts}>
                <Text style={styles.amount}>{formulaQty(line.base_qty * runs, line.unit)}</Text>
                <Hint text={`Base: ${line.base_qty} ${line.unit}`} />
              </View>
            </View>
          ))}
        </Panel>
      </ScrollView>
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  content: { ...centeredColumn(840), gap: SECTION_Y, padding: SCREEN_X },
  card: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  name: { ...type.title, color: colors.text },
  caption: { ...type.tag, color: colors.textMuted },
  method: { ...type.text, lineHeight: 22, color: colors.text },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginTop: 9,
    paddingTop: 9,
    borderTopWidth: 1,
    borderTopColor: colors.borderLight,
  },
  // Large, because it takes the place of a picture.
  bowl: { fontSize: 18 },
  amounts: { alignItems: 'flex-end' },
  amount: { ...type.price, color: colors.text },
});
