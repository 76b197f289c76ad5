import { fieldPropsOf } from '../../foundation/forms/useForm';
import { type ComponentProps, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { SHOP_NAME } from '../../foundation/config';
import { field, pill, pillText } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { Field } from '../../foundation/kit/Field';
import { Hint } from '../../foundation/kit/Hint';
import { RemoveButton } from '../../foundation/kit/RemoveButton';
import { Panel } from '../../foundation/kit/Panel';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { TextInput } from '../../foundation/kit/TextInput';
import { describeError } from '../../foundation/requests/failures';
import { colors, type } from '../../foundation/look/tokens';
import { readAmount } from '../../foundation/texts/typedInput';
import { haptics } from '../../platform/haptics';
import { productStyles } from '../productStyles';
import { NUTRIENT_TAGS } from './aiCopy';
import { BackLabelSheet } from './BackLabelSheet';
import { useProductEditor } from './editorContext';
import { NUTRITION_ROWS } from './nutritionRows';
import type { InfoEntries } from './productForm';

/** The tab with a product's texts and facts for the web store and the back label. */
export function DetailsTab() {
  const { session, state, categories, showToast } = useProductEditor();
  const { form, isGeneratingTexts } = state;
  const { info } = form;
  const change = (part: Partial<InfoEntries>): void =>
    session.updateForm((now) => ({ ...now, info: { ...now.info, ...part } }));
  const field = fieldPropsOf(info, change);
  const nutritionField = fieldPropsOf(info.nutrition, (part) =>
    session.updateForm(({ info: now, ...others }) => ({
      ...others,
      info: { ...now, nutrition: { ...now.nutrition, ...part } },
    })),
  );
  const [previewing, setPreviewing] = useState(false);
  const cannotFill = isGeneratingTexts || !form.name.trim();

  async function generateDetails(): Promise<void> {
    const { fallback } = await session.fillByAi(
      categories.find(({ id }) => id === form.categoryId)?.name ?? '',
    );
    showToast(
      'success',
      fallback
        ? 'Filled with standard reference details — please review.'
        : 'AI drafted description, ingredients, allergens & nutrition facts!',
    );
  }

  async function fill(): Promise<void> {
    haptics.medium();
    try {
      await generateDetails();
    } catch (error) {
      showToast('error', describeError(error, 'AI fill failed.'));
    }
  }
  const smallFillButton = (text: string) => (
    <SoftButton
      icon="zap"
      text={isGeneratingTexts ? 'Drafting…' : text}
      disabled={cannotFill}
      onPress={() => void fill()}
    />
  );

  return (
    <>
      <Panel title="Ingredients" aside={smallFillButton('AI Fill All')} style={styles.panel}>
        <Hint text="Type what is actually in the pack, or tap AI Fill to suggest standard ingredients, allergen advisory, and nutrition facts." />
        <Field
          label="Ingredients"
          {...field('ingredients')}
          placeholder="e.g. 100% California Almonds"
          multiline
        />
        <BigButton
          icon="zap"
          text="AI Fill Description, Nutrition, Ingredients & Allergens"
          busy={isGeneratingTexts}
          busyText="Writing Details…"
          disabled={cannotFill}
          onPress={() => void fill()}
        />
        <Hint text="AI fills ingredients, allergens, veg status, shelf life, and per-100g statutory nutrition facts. You can review and adjust before saving." />
      </Panel>
      <Panel style={styles.panel}>
        <Field
          label="Description (Web Storefront)"
          {...field('long_description')}
          placeholder="Describe taste, texture and how it is used…"
          multiline
        />
        <Benefits benefits={info.benefits} onChange={(benefits) => change({ benefits })} />
        <Field label="Origin / Sourced From" {...field('origin')} placeholder="e.g. Kashmir / California" />
        <Field label="Sold By" {...field('sold_by')} placeholder={SHOP_NAME} />
        <Field
          label="Storage Instructions"
          {...field('storage')}
          placeholder="e.g. Store in an airtight container in a cool, dry place"
          multiline
        />
        <View style={styles.part}>
          <Text style={styles.title}>Nutrient Tags</Text>
          <Hint text="Tap only the ones that genuinely apply." />
          <Tags chosen={info.nutrient_tags} onChange={(nutrient_tags) => change({ nutrient_tags })} />
        </View>
        <Field
          label="Search Keywords"
          {...field('keywords')}
          placeholder="badam, बादाम, almond, almonds"
          autoCapitalize="none"
          multiline
        />
        <Hint text="Other spellings customers type (badam, बादाम, kaju). Comma separated." />
      </Panel>
      <Panel
        title="Nutrition & Label Declarations"
        aside={smallFillButton('AI Auto-Fill')}
        style={styles.panel}
      >
        <Hint text="Printed on the packaging back label. Enter values per 100 g — per-serving and per-pack figures are calculated from pack weight. Leave a box empty if unmeasured." />
        <View style={styles.cells}>
          <NumberCell label="Shelf Life (days)" {...field('shelf_life_days')} placeholder="180" />
          <NumberCell label="Serving Size (g)" {...field('serving_size_g')} placeholder="30" />
        </View>
        <Field
          label="Allergens"
          {...field('allergens')}
          placeholder="e.g. Tree Nuts, Milk (Dairy) — empty if none"
        />
        <VegSwitch isVeg={info.is_veg} onChange={(is_veg) => change({ is_veg })} />
        <View style={styles.cells}>
          {NUTRITION_ROWS.map(({ key, label, unit }) => (
            <NumberCell key={key} label={`${label} (${unit})`} {...nutritionField(key)} placeholder="—" />
          ))}
        </View>
        <SoftButton icon="eye" text="Preview Full Packaging Back Label" onPress={() => setPreviewing(true)} />
      </Panel>
      <BackLabelSheet visible={previewing} form={form} onClose={() => setPreviewing(false)} />
    </>
  );
}

const NumberCell = (cell: Omit<ComponentProps<typeof Field>, 'reads'>) => (
  <View style={productStyles.numCell}>
    <Field {...cell} reads={readAmount} />
  </View>
);

type ListProps = { benefits: string[]; onChange: (benefits: string[]) => void };

function Benefits({ benefits, onChange }: ListProps) {
  return (
    <View style={styles.part}>
      <View style={styles.row}>
        <Text style={[styles.title, { flex: 1 }]}>Key Benefits</Text>
        <SoftButton
          icon="plus"
          text="Add"
          label="Add a benefit"
          onPress={() => onChange([...benefits, ''])}
        />
      </View>
      {!benefits.length && <Hint text="None yet — add one, or let AI Fill suggest them." />}
      {benefits.map((benefit, nth) => (
        // Benefits have no ids, so the index is the key.
        <View key={nth} style={styles.row}>
          <TextInput
            accessibilityLabel={`Benefit ${nth + 1}`}
            value={benefit}
            onChangeText={(text) => onChange(benefits.map((one, place) => (place === nth ? text : one)))}
            placeholder="e.g. Rich in vitamin E"
            placeholderTextColor={colors.textFaint}
            style={[field, styles.benefit]}
          />
          <RemoveButton
            icon="x"
            label={`Remove benefit ${nth + 1}`}
            onPress={() => onChange(benefits.filter((_, place) => place !== nth))}
          />
        </View>
      ))}
    </View>
  );
}

type TagsProps = { chosen: string[]; onChange: (chosen: string[]) => void };

const Tags = ({ chosen, onChange }: TagsProps) => (
  <View style={styles.tags}>
    {NUTRIENT_TAGS.map((tag) => {
      const on = chosen.includes(tag);
      return (
        <Pressable
          key={tag}
          accessibilityRole="checkbox"
          accessibilityLabel={tag}
          aria-checked={on}
          hitSlop={4}
          onPress={() => {
            haptics.selection();
            onChange(on ? chosen.filter((one) => one !== tag) : [...chosen, tag]);
          }}
          style={[pill, on && productStyles.tagPillActive]}
        >
          <Text style={[pillText, on && productStyles.tagPillTextActive]}>{on ? `✓ ${tag}` : tag}</Text>
        </Pressable>
      );
    })}
  </View>
);

type VegProps = { isVeg: boolean; onChange: (isVeg: boolean) => void };

const VegSwitch = ({ isVeg, onChange }: VegProps) => (
  <Pressable
    accessibilityRole="switch"
    accessibilityLabel="Vegetarian"
    aria-checked={isVeg}
    onPress={() => {
      haptics.selection();
      onChange(!isVeg);
    }}
    style={[productStyles.vegToggle, !isVeg && productStyles.vegToggleNonVeg]}
  >
    <View style={[productStyles.vegDot, !isVeg && { backgroundColor: colors.danger }]} />
    <Text style={[productStyles.vegToggleText, !isVeg && { color: colors.danger }]}>
      {isVeg ? 'Vegetarian' : 'Non-Vegetarian'}
    </Text>
  </Pressable>
);

const styles = StyleSheet.create({
  panel: { gap: 12 },
  part: { gap: 8 },
  title: { ...type.labelStrong, color: colors.text },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  benefit: { flex: 1, minHeight: 44, ...type.text },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  cells: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
});
