import { StyleSheet, View } from 'react-native';
import { centeredColumn } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { BottomBar } from '../../foundation/kit/BottomBar';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { rupees } from '../../foundation/texts/amounts';
import { useKeyboard } from '../../platform/keyboard';
import type { MasterUnit } from '../productRecords';
import { useProductEditor } from './editorContext';
import { estimatedPackPrice } from './packs';
import { enteredRate } from './productForm';
import type { EditorState } from './productSession';

const STEPS = {
  uploading: 'Uploading photos…',
  checking: 'Checking the name and looking for duplicates…',
  saving: 'Saving…',
};

function statusText({ form, stage, step }: EditorState, units: MasterUnit[]): string {
  if (step) return STEPS[step];
  if (stage === 'loading') return 'Loading the rest of this product…';
  // A pack's price is below 0 if its packing charge is a discount and the rate was lowered. Look for such packs only
  // once there is a rate, because a new product starts without one, but with the packs of the last product.
  const negativePack =
    form.grades.some(enteredRate) && form.packs.find((pack) => estimatedPackPrice(form, pack, units) < 0);
  return negativePack
    ? `Check the packs: ${negativePack.weight} would cost ${rupees(estimatedPackPrice(form, negativePack, units))}`
    : '';
}

/**
 * Shows the progress of a save, and the buttons that save a new product. There is no room for the buttons while the
 * keyboard is open.
 */
export function SaveFoot({ onSave }: { onSave: (thenNew: boolean) => void }) {
  const keyboard = useKeyboard();
  const { session, state, units } = useProductEditor();
  const { form, step } = state;
  const words = statusText(state, units);
  const hasButtons = !form.id && !keyboard.visible;
  if (!words && !hasButtons) return null;
  return (
    <BottomBar least={10} style={styles.foot}>
      {!!words && (
        <View style={styles.row}>
          <Text accessibilityLiveRegion="polite" numberOfLines={4} style={styles.words}>
            {words}
          </Text>
          {step === 'uploading' && (
            <SoftButton icon="skip-forward" text="Save Without" onPress={session.saveWithoutUploads} />
          )}
        </View>
      )}
      {hasButtons && (
        <View style={styles.row}>
          <BigButton
            text="Save & New"
            color={colors.successStrong}
            disabled={!!step}
            style={styles.button}
            onPress={() => onSave(true)}
          />
          <BigButton
            text="Save"
            label="Save product"
            busy={!!step}
            style={styles.button}
            onPress={() => onSave(false)}
          />
        </View>
      )}
    </BottomBar>
  );
}

const styles = StyleSheet.create({
  foot: {
    gap: 8,
    paddingHorizontal: SCREEN_X,
    paddingTop: 10,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    ...centeredColumn(720),
  },
  words: { flex: 1, ...type.labelStrong, color: colors.textSecondary },
  button: { flex: 1, minHeight: 50 },
});
