import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { showWarningAlert } from '../../foundation/alerts/alertStore';
import { primaryBtn } from '../../foundation/look/formStyles';
import { Button } from '../../foundation/kit/Button';
import { FitText } from '../../foundation/kit/FitText';
import { Icon } from '../../foundation/kit/Icon';
import { Modal } from '../../foundation/kit/Modal';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { colors, radius, spacing, type } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import { haptics } from '../../platform/haptics';
import { useKeyboard } from '../../platform/keyboard';
import { posActions } from '../cart/cartStore';
import { CountAndRate } from './CountAndRate';
import { GradeList } from './GradeList';
import { LooseQuantity } from './LooseQuantity';
import { OptionHeader } from './OptionHeader';
import { choiceFromForm, choiceSummary, initialOptionForm, type OptionForm } from './optionForm';
import { PackGrid } from './PackGrid';
import { choiceAmount } from '../../catalogue/pricing';
import { QuickRateSheet } from '../../catalogue/rates/QuickRateSheet';
import { useFreshProduct } from '../../catalogue/useFreshProduct';
import { AnimatedView, cubicBezier } from '../../platform/AnimatedView';

type Props = { product: CatalogProduct | null; onClose: () => void };

/** Asks what exactly of a product goes into the bill: grade, pack or weight, how many, at what rate. */
export function ProductOptionModal({ product, onClose }: Props) {
  return (
    <Modal
      visible={product !== null}
      transparent
      animationType="fade"
      avoidKeyboard={false}
      onRequestClose={onClose}
    >
      {product && <OptionCard key={product.id} given={product} onClose={onClose} />}
    </Modal>
  );
}

const MODES: [OptionForm['mode'], string][] = [
  ['pack', 'Pre-Packaged'],
  ['loose', 'Loose Weight'],
];

function OptionCard({ given, onClose }: { given: CatalogProduct; onClose: () => void }) {
  const product = useFreshProduct(given);
  const [form, setForm] = useState(() => initialOptionForm(given));
  const [rateSheet, setRateSheet] = useState(false);
  const keyboard = useKeyboard();
  const { height } = useWindowDimensions();
  const choice = choiceFromForm(product, form);
  const { top } = useInsets();
  // The card is in the middle of the screen. While the keyboard is open, it is in the middle of what is left above it.
  const lift = keyboard.visible ? (keyboard.height - top) / 2 : 0;
  const room = keyboard.visible ? height - keyboard.height - top : height;

  function add(): void {
    if (!choice) return;
    if (!(choice.grams > 0 || choice.pack)) {
      haptics.error();
      showWarningAlert('Nothing to add', `Enter ${product.is_weight ? 'a weight' : 'a quantity'} above 0.`);
      return;
    }
    const { grade, pack, grams, qty, customRate } = choice;
    haptics.success();
    posActions.addItemWithDetails(product, grade, pack, grams, qty, customRate);
    onClose();
  }

  return (
    <View style={styles.page}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Close without adding"
        style={styles.veil}
        onPress={onClose}
      />
      <AnimatedView
        accessibilityViewIsModal
        style={[
          styles.card,
          { maxHeight: Math.min(room, height * 0.88), transform: [{ translateY: -lift }] },
          RISE,
        ]}
      >
        <OptionHeader
          product={product}
          choice={choice}
          onRate={() => {
            haptics.selection();
            setRateSheet(true);
          }}
          onClose={onClose}
        />
        {choice ? (
          <>
            <ScrollView
              style={styles.scroll}
              contentContainerStyle={styles.body}
              keyboardShouldPersistTaps="handled"
            >
              {product.qualities.length > 1 && (
                <GradeList
                  product={product}
                  chosen={choice.grade}
                  onChoose={({ id }) => setForm({ ...form, gradeId: id })}
                />
              )}
              {product.packs.length > 0 && (
                <View style={styles.modes} accessibilityRole="tablist">
                  {MODES.map(([mode, text]) => (
                    <Pressable
                      key={mode}
                      accessibilityRole="tab"
                      aria-selected={form.mode === mode}
                      style={[styles.mode, form.mode === mode && styles.modeOn]}
                      onPress={() => {
                        haptics.light();
                        setForm({ ...form, mode });
                      }}
                    >
                      <Text style={[styles.modeText, form.mode === mode && styles.modeTextOn]}>{text}</Text>
                    </Pressable>
                  ))}
                </View>
              )}
              {choice.pack ? (
                <PackGrid choice={choice} onChoose={({ pack_id }) => setForm({ ...form, packId: pack_id })} />
              ) : (
                <LooseQuantity form={form} choice={choice} onChange={setForm} />
              )}
            </ScrollView>
            {/* Outside the scroll view, so that it stays visible with many grades and packs. */}
            <View style={styles.footer}>
              <CountAndRate form={form} choice={choice} onChange={setForm} />
              <View style={styles.end}>
                <View style={styles.total}>
                  <Text style={styles.summary} numberOfLines={2}>
                    {choiceSummary(choice)}
                  </Text>
                  <FitText text={rupees(choiceAmount(choice))} size={26} style={styles.amount} />
                </View>
                <Button submits style={[primaryBtn, styles.add]} onPress={add}>
                  <Icon name="shopping-cart" size={18} color={colors.white} />
                  <Text style={styles.addText}>Add to Cart</Text>
                </Button>
              </View>
            </View>
          </>
        ) : (
          <View style={styles.none}>
            <Icon name="alert-circle" size={26} color={colors.warning} />
            <Text style={styles.noneText}>
              This product has no grade with a rate yet, so it cannot be sold.
            </Text>
          </View>
        )}
      </AnimatedView>
      <QuickRateSheet
        visible={rateSheet}
        product={product}
        focusGradeId={choice?.grade.id}
        onClose={() => setRateSheet(false)}
      />
    </View>
  );
}

const RISE = {
  transitionProperty: 'transform',
  transitionDuration: 160,
  transitionTimingFunction: cubicBezier(1 / 3, 1, 2 / 3, 1),
} as const;

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: spacing.md },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: colors.backdrop },
  card: {
    width: '100%',
    maxWidth: 440,
    borderRadius: radius.lg,
    overflow: 'hidden',
    backgroundColor: colors.surface,
  },
  scroll: { flexShrink: 1 },
  body: { paddingHorizontal: spacing.lg, paddingVertical: 14, gap: 12 },
  modes: { flexDirection: 'row', padding: 3, borderRadius: radius.sm, backgroundColor: colors.surfaceMuted },
  mode: { flex: 1, height: 40, alignItems: 'center', justifyContent: 'center', borderRadius: radius.field },
  modeOn: { backgroundColor: colors.surface, boxShadow: '0 1px 3px rgba(15, 23, 42, 0.14)' },
  modeText: { ...type.labelStrong, color: colors.textMuted },
  modeTextOn: { color: colors.primaryStrong, ...type.strong },
  footer: {
    gap: 12,
    padding: spacing.lg,
    paddingTop: spacing.md,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  end: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  total: { flex: 1 },
  summary: { ...type.label, color: colors.textMuted },
  amount: { ...type.strongFigure, color: colors.text },
  add: { height: 52, paddingHorizontal: 22, borderRadius: radius.sm },
  addText: { ...type.heading, color: colors.white },
  none: { alignItems: 'center', gap: spacing.md, padding: 32 },
  noneText: { ...type.text, color: colors.textSecondary, textAlign: 'center' },
});
