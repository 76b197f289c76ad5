import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { noFocusRing, primaryBtn } from '../../foundation/look/formStyles';
import { BottomBar } from '../../foundation/kit/BottomBar';
import { IconButton } from '../../foundation/kit/IconButton';
import { Text } from '../../foundation/kit/Text';
import { TextInput } from '../../foundation/kit/TextInput';
import { cartWeightLabel, rupees } from '../../foundation/texts/amounts';
import { colors, radius, SCREEN_X, spacing, type } from '../../foundation/look/tokens';
import { BoxStepper } from './BoxStepper';
import type { MixTotals } from './mixRules';

type TotalsProps = {
  name: string;
  /** Totals of one box. */
  totals: MixTotals;
  boxes: number;
  onStep: (by: 1 | -1) => void;
  onBoxes: () => void;
};

/** What one box holds and costs, and how many such boxes the customer takes. */
export function MixTotalsBar({ name, totals, boxes, onStep, onBoxes }: TotalsProps) {
  const { pcs, grams, amount } = totals;
  const isEmpty = pcs === 0;
  const isSeveral = boxes > 1;
  return (
    <>
      {/* Takes up its space even in an empty box. Otherwise the footer would grow when the first sweet is added, and the
          next tap on a sweet just above it would add a box. */}
      <View aria-hidden={isEmpty} style={[styles.line, isEmpty && styles.hidden]}>
        <View style={styles.texts}>
          <Text style={styles.label}>Quantity (Boxes)</Text>
          <Text style={styles.detail}>
            {isSeveral ? `${pcs} pcs/box · ${pcs * boxes} pcs total` : `${pcs} pcs in this box`}
          </Text>
        </View>
        <BoxStepper boxes={boxes} what="box" min={1} onStep={onStep} onType={onBoxes} />
      </View>
      <View style={styles.line}>
        <View style={styles.texts}>
          <Text style={styles.name} numberOfLines={1}>
            {isEmpty ? 'Empty box' : name}
          </Text>
          <Text style={styles.detail}>
            {isSeveral
              ? `${boxes} boxes · ${pcs} pcs/box · ${cartWeightLabel(grams * boxes)}`
              : `${pcs} pcs · ${cartWeightLabel(grams)}`}
          </Text>
        </View>
        <View style={styles.right}>
          <Text style={styles.amount}>{rupees(amount * boxes)}</Text>
          {isSeveral && <Text style={styles.detail}>{rupees(amount)}/box</Text>}
        </View>
      </View>
    </>
  );
}

type NameProps = {
  name: string;
  busy: boolean;
  onChange: (name: string) => void;
  onSave: () => void;
  onCancel: () => void;
};

/** Names the box so that the shop can use it again. */
export const MixNameBar = ({ name, busy, onChange, onSave, onCancel }: NameProps) => (
  <View style={styles.line}>
    <TextInput
      accessibilityLabel="Mix name"
      style={styles.input}
      value={name}
      onChangeText={onChange}
      placeholder="Mix name — e.g. Diwali Box 500g"
      placeholderTextColor={colors.textFaint}
      autoFocus
      returnKeyType="done"
      submitBehavior="submit"
      onSubmitEditing={onSave}
    />
    <IconButton
      icon="check"
      label="Save mix"
      size={46}
      color={colors.white}
      background={colors.success}
      busy={busy}
      onPress={onSave}
    />
    <IconButton icon="x" label="Do not save" size={46} onPress={onCancel} />
  </View>
);

type ActionsProps = {
  isEmpty: boolean;
  submitLabel: string;
  amount: number;
  onClear: () => void;
  /** Opens the field for the name under which the mix is saved. */
  onSaveAs: () => void;
  onSubmit: () => void;
};

export const MixActions = ({ isEmpty, submitLabel, amount, onClear, onSaveAs, onSubmit }: ActionsProps) => {
  const button = (style: object, onPress: () => void, children: ReactNode) => (
    <Pressable
      accessibilityRole="button"
      disabled={isEmpty}
      needsOffscreenAlphaCompositing
      onPress={onPress}
      style={({ pressed }) => [style, isEmpty && styles.off, pressed && { opacity: 0.7 }]}
    >
      {children}
    </Pressable>
  );
  return (
    <View style={styles.actions}>
      {button(styles.small, onClear, <Text style={styles.smallText}>Clear</Text>)}
      {button(styles.small, onSaveAs, <Text style={styles.smallText}>Save</Text>)}
      {button(
        styles.main,
        onSubmit,
        <>
          <Text style={styles.mainText} numberOfLines={1}>
            {submitLabel}
          </Text>
          {!isEmpty && <Text style={styles.mainAmount}>{rupees(amount)}</Text>}
        </>,
      )}
    </View>
  );
};

export const MixFooter = ({ children }: { children: ReactNode }) => (
  <BottomBar style={styles.footer}>{children}</BottomBar>
);

const styles = StyleSheet.create({
  footer: {
    gap: 10,
    paddingHorizontal: SCREEN_X,
    paddingTop: spacing.md,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  hidden: { opacity: 0, pointerEvents: 'none' },
  texts: { flex: 1, gap: 1 },
  label: { ...type.labelStrong, color: colors.text },
  detail: { ...type.qty, color: colors.textMuted },
  name: { ...type.heading, color: colors.text },
  right: { alignItems: 'flex-end' },
  amount: { ...type.priceLarge, color: colors.text },
  input: {
    flex: 1,
    minWidth: 0,
    height: 46,
    paddingHorizontal: 10,
    borderRadius: radius.sm,
    borderWidth: 1.5,
    borderColor: colors.primary,
    ...noFocusRing,
    ...type.name,
    color: colors.text,
  },
  actions: { flexDirection: 'row', gap: 8 },
  small: {
    height: 50,
    paddingHorizontal: 14,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceMuted,
  },
  smallText: { ...type.name, color: colors.textSecondary },
  main: { ...primaryBtn, flex: 1, height: 50, borderRadius: radius.sm, paddingHorizontal: 12 },
  mainText: { flexShrink: 1, ...type.heading, color: colors.white },
  mainAmount: { ...type.amount, color: colors.white },
  off: { opacity: 0.45 },
});
