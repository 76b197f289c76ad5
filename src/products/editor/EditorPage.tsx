import { useEffect, useRef, useState } from 'react';
import {
  Keyboard,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  type TextInputInstance,
  View,
} from 'react-native';
import { KEYBOARD_ON_DRAG } from '../../platform/keyboard';
import { useStore } from 'zustand';
import { showErrorAlert, showWarningAlert, type ToastType } from '../../foundation/alerts/alertStore';
import { confirmUnusualAmounts } from '../../foundation/forms/confirmUnusualAmounts';
import { centeredColumn } from '../../foundation/look/formStyles';
import { IconButton } from '../../foundation/kit/IconButton';
import { scrollIntoView } from '../../foundation/kit/scrollIntoView';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { describeError } from '../../foundation/requests/failures';
import { usePageData } from '../../foundation/data/usePageData';
import { useUser } from '../../foundation/session/useUser';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import { haptics } from '../../platform/haptics';
import { productCardRights } from '../productCardRights';
import type { MasterUnit, ProductCategory } from '../productRecords';
import { ProductTabs } from '../ProductTabs';
import { BasicTab } from './BasicTab';
import { DetailsTab } from './DetailsTab';
import { EditorContext, type ProductEditor } from './editorContext';
import { EditorNotices } from './EditorNotices';
import { GradesTab } from './GradesTab';
import { type EditorField, gradeWithoutRate, productFormFault } from './productFormFault';
import { gradeRatesTyped, packPricesTyped } from './typedPrices';
import { PacksTab } from './PacksTab';
import { usePhotoPicker } from './photos/usePhotoPicker';
import type { ProductSession, SavedProduct } from './productSession';
import { ProductVerifyModal } from './ProductVerifyModal';
import { SaveFoot } from './SaveFoot';

type Props = {
  session: ProductSession;
  /** A message about the product that was saved before this one. */
  note: string;
  categories: ProductCategory[];
  units: MasterUnit[];
  showToast: (type: ToastType, message: string) => void;
  onCategoryCreated: (id: number, name: string) => void;
  onSaved: (saved: SavedProduct, andNew: boolean) => void;
  onClose: () => void;
};

const TABS = { basic: BasicTab, qualities: GradesTab, packs: PacksTab, info: DetailsTab };
type Tab = keyof typeof TABS;

/** Delay before a field gets the focus, because its tab has to be drawn and the alert closed first. */
const FOCUS_AFTER_MS = 150;

/** The page with the form of one product. */
export function EditorPage({
  session,
  note,
  categories,
  units,
  showToast,
  onCategoryCreated,
  onSaved,
  onClose,
}: Props) {
  const insets = useInsets();
  const state = useStore(session.store);
  const { form, step, findings } = state;
  const { isOwner } = productCardRights(useUser());
  const [{ tab, isOpening }, setTabState] = useState<{ tab: Tab; isOpening: boolean }>({
    tab: 'basic',
    isOpening: true,
  });
  const setTab = (to: Tab): void => setTabState({ tab: to, isOpening: false });
  const scrollView = useRef<ScrollViewInstance>(null);
  const { openPhotoPicker, picker } = usePhotoPicker(session, showToast);
  /** Whether "Save & New" was pressed. Also needed if the product is then saved from the results of the check. */
  const andNew = useRef(false);

  useEffect(() => haptics.medium(), []);
  const { reload } = usePageData({ active: true, read: session.load, fallbackError: '' });

  const fields = useRef<Partial<Record<EditorField, TextInputInstance | null>>>({});
  const focusTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isClosed = useRef(false);
  useEffect(() => {
    isClosed.current = false;
    return () => {
      isClosed.current = true;
      clearTimeout(focusTimer.current);
    };
  }, []);
  function focusField(place: EditorField | undefined): void {
    if (!place) return;
    // The first rate of a new product is on the same tab as its name.
    const isFirst = !form.id && gradeWithoutRate(state) === form.grades[0];
    setTab(place === 'name' || (place === 'rate' && isFirst) ? 'basic' : 'qualities');
    focusTimer.current = setTimeout(() => fields.current[place]?.focus(), FOCUS_AFTER_MS);
  }

  async function finishSave(saving: Promise<SavedProduct | null>): Promise<void> {
    // Text that is typed during the save would not be saved.
    Keyboard.dismiss();
    const kept = `${form.name.trim()} is kept as you typed it: open it again to go on.`;
    try {
      const saved = await saving;
      if (saved) onSaved(saved, andNew.current);
      else if (isClosed.current)
        showErrorAlert('Not Saved Yet', `The check found something to look at.\n\n${kept}`);
    } catch (error) {
      haptics.error();
      const reason = describeError(error, 'Could not save product record.');
      showErrorAlert('Save Failed', isClosed.current ? `${reason}\n\n${kept}` : reason);
    }
  }

  function save(thenNew = false): void {
    if (step) return;
    andNew.current = thenNew;
    const fault = productFormFault(state);
    if (!fault) {
      const isMeant = confirmUnusualAmounts(
        [...gradeRatesTyped(state), ...packPricesTyped(state, units)],
        'So far',
      );
      return void finishSave(isMeant.then((isSo) => (isSo ? session.save() : null)));
    }
    haptics.warning();
    showWarningAlert(fault.title, fault.message, [{ text: 'OK', onPress: () => focusField(fault.place) }]);
  }

  const editor: ProductEditor = {
    session,
    reload,
    state,
    isOwner,
    categories,
    units,
    showToast,
    onCategoryCreated,
    openPhotoPicker,
    isOpening,
    scrollToPart: (part) => scrollIntoView(part, scrollView.current),
    registerField: (place) => (field) => {
      fields.current[place] = field;
    },
  };
  const labels: Record<Tab, string> = {
    basic: 'Basic Info',
    qualities: `Grades (${form.grades.length})`,
    packs: `Packs (${form.packs.length})`,
    info: 'Details',
  };
  const Body = TABS[tab];

  return (
    <EditorContext value={editor}>
      <View style={[styles.page, { paddingTop: insets.top }]}>
        <View style={styles.head}>
          <IconButton icon="x" label="Close editor" size={40} onPress={onClose} />
          <View style={styles.titles}>
            <Text accessibilityRole="header" numberOfLines={1} style={styles.title}>
              {form.id ? 'Edit Product' : 'Add New Product'}
            </Text>
            <Text numberOfLines={1} style={styles.subtitle}>
              {form.name.trim() || 'Enter product details'}
            </Text>
          </View>
          <SoftButton
            text="Save"
            color={colors.white}
            background={colors.primary}
            busy={!!step}
            onPress={() => save()}
          />
        </View>
        <EditorNotices note={note} />
        <ProductTabs tabs={labels} value={tab} onChange={setTab} />
        <ScrollView
          key={tab}
          ref={scrollView}
          style={styles.scroll}
          contentContainerStyle={styles.content}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode={KEYBOARD_ON_DRAG}
        >
          <View style={styles.column} pointerEvents={step ? 'none' : 'auto'}>
            <Body />
          </View>
        </ScrollView>
        <SaveFoot onSave={save} />
        {picker}
        <ProductVerifyModal
          visible={!!findings}
          result={findings}
          productName={form.name.trim()}
          onApplyFix={(issue) => {
            haptics.selection();
            session.applyFix(issue);
          }}
          onFixAllAndSave={() => void finishSave(session.fixAllAndSave())}
          onSaveAnyway={() => void finishSave(session.saveAnyway())}
          onClose={session.closeFindings}
        />
      </View>
    </EditorContext>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 8,
    backgroundColor: colors.surface,
  },
  titles: { flex: 1 },
  title: { ...type.title, color: colors.text },
  subtitle: { ...type.label, color: colors.textMuted },
  scroll: { flex: 1 },
  content: { padding: SCREEN_X },
  column: { gap: 12, ...centeredColumn(720) },
});
