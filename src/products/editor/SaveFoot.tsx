import { StyleSheet, View } from 'react-native';
import { BigButton } from '../../foundation/kit/BigButton';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, fonts, SCREEN_X } from '../../foundation/tokens';
import { useInsets } from '../../foundation/useInsets';
import { useKeyboard } from '../../platform/keyboard';
import { changesOf } from './changes';
import { useEditor } from './editorContext';
import { missingIn } from './missing';
import type { EditorState } from './productSession';

const STEPS = {
  uploading: 'Uploading photos…',
  checking: 'Checking the name and looking for duplicates…',
  saving: 'Saving…',
};

function wordsOf({ form, before, stage, step }: EditorState): string {
  if (step) return STEPS[step];
  if (stage === 'loading') return 'Loading the rest of this product…';
  const missing = missingIn(form);
  if (missing.length) return `Still missing: ${missing.join(', ')}`;
  const changes = form.id ? changesOf(before, form) : [];
  return changes.length ? `Not saved yet: ${changes.join(' · ')}` : '';
}

/** Says what a save needs or changes, also above the keyboard, where the buttons for a new product have no room. */
export function SaveFoot({ onSave }: { onSave: (thenNew: boolean) => void }) {
  const insets = useInsets();
  const keyboard = useKeyboard();
  const { session, state } = useEditor();
  const { form, step } = state;
  const words = wordsOf(state);
  const hasButtons = !form.id && !keyboard.visible;
  if (!words && !hasButtons) return null;
  return (
    <View style={[styles.foot, { paddingBottom: Math.max(10, keyboard.visible ? 0 : insets.bottom) }]}>
      {!!words && (
        <View style={styles.row}>
          <Text accessibilityLiveRegion="polite" numberOfLines={3} style={styles.words}>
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
    </View>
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
    width: '100%',
    maxWidth: 720,
    alignSelf: 'center',
  },
  words: { flex: 1, fontFamily: fonts.bodySemi, fontSize: 13, lineHeight: 18, color: colors.textSecondary },
  button: { flex: 1, minHeight: 50 },
});
