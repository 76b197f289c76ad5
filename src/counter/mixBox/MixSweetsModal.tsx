import { useEffect, useState } from 'react';
import { FlatList, StyleSheet, useWindowDimensions, View } from 'react-native';
import {
  showErrorAlert,
  showInfoAlert,
  showQuestionAlert,
  showSuccessAlert,
} from '../../foundation/alerts/alertStore';
import { tileColumns } from '../../foundation/look/cardColumns';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import { Icon } from '../../foundation/kit/Icon';
import { Modal } from '../../foundation/kit/Modal';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { Pill } from '../../foundation/kit/Pill';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { cartWeightLabel, rupees } from '../../foundation/texts/amounts';
import type { CatalogCategory, CatalogProduct } from '../../foundation/records/catalogRecords';
import type { CartLine, MixOption, MixPick } from '../../foundation/records/saleRecords';
import { colors, spacing, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { mixBoxCount } from '../../catalogue/pricing';
import { BoxCountForm } from './BoxCountForm';
import {
  type BoxContents,
  contentsFromPicks,
  contentsFromSavedMix,
  EMPTY_BOX,
  picksFromContents,
  withPieces,
} from './boxContents';
import { MixCard } from './MixCard';
import { MixActions, MixFooter, MixNameBar, MixTotalsBar } from './MixFooter';
import { type MixKind, mixName, mixOptions, mixTotals, picksFromLines, piecesInBox } from './mixRules';
import { type SavedMix, saveMix } from './savedMixes';
import { SavedMixesSheet } from './SavedMixesSheet';
import { useSavedMixes } from './useSavedMixes';

/** A mix box of the bill that is opened for editing. */
export type EditedMix = { mixId: string; lines: CartLine[] };

type Props = {
  visible: boolean;
  products: CatalogProduct[];
  categories: CatalogCategory[];
  customerMobile: string;
  /** Absent for a new box. */
  editing?: EditedMix | null;
  onClose: () => void;
  /** The picks are those of one box. */
  onSave: (name: string, picks: MixPick[], mixId: string | undefined, boxes: number) => void;
};

/** The builder of mix boxes: each tap on a sweet puts a piece into the box. */
export function MixSweetsModal({ visible, ...box }: Props) {
  const mixes = useSavedMixes(visible, box.customerMobile);
  return visible && <Builder key={box.editing?.mixId ?? 'new'} {...box} mixes={mixes} />;
}

const KIND_FILTERS: [MixKind | 'all', string][] = [
  ['all', 'All'],
  ['sugar', 'Sweets'],
  ['chikki', 'Chikkies'],
  ['no_sugar', 'No Sugar'],
];
const GAP = 8;

function reportMissingPieces(pieces: number): void {
  if (pieces > 0)
    showInfoAlert(
      'Kuch sweets nahi mili',
      `${pieces} pc(s) ab catalog mein nahi hain — baaki box mein daal diye.`,
    );
}

type BuilderProps = Omit<Props, 'visible' | 'customerMobile'> & { mixes: ReturnType<typeof useSavedMixes> };

function Builder({ products, categories, editing, onClose, onSave, mixes }: BuilderProps) {
  const page = useWindowDimensions();
  const options = mixOptions(products, categories);
  const offered = new Set<MixKind | 'all'>(options.map(({ kind }) => kind));
  const [initialContents] = useState<BoxContents>(() =>
    editing ? contentsFromPicks(picksFromLines(editing.lines, options)) : EMPTY_BOX,
  );
  const [contents, setContents] = useState(initialContents);
  const [initialBoxes] = useState(() => mixBoxCount(editing?.lines[0]));
  const [boxes, setBoxes] = useState(initialBoxes);
  const [kind, setKind] = useState<MixKind | 'all'>('all');
  const [boxPopup, setBoxPopup] = useState(false);
  /** The name under which the box is to be saved for the shop; null while its field is closed. */
  const [newName, setNewName] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);

  const picks = picksFromContents(contents, options);
  const totals = mixTotals(picks);
  const name = mixName(picks);
  const isEmpty = picks.length === 0;

  const [missingAtStart] = useState(() => (editing ? piecesInBox(editing.lines) - totals.pcs : 0));
  useEffect(() => reportMissingPieces(missingAtStart), [missingAtStart]);

  function leave(): void {
    if (isEmpty || (contents === initialContents && boxes === initialBoxes)) return onClose();
    showQuestionAlert('Mix box', 'Ye box abhi cart mein nahi hai. Chhod dein?', [
      { text: 'Nahi', style: 'cancel' },
      { text: 'Haan, chhod do', style: 'destructive', onPress: onClose },
    ]);
  }

  const change = (key: string, by: 1 | -1): void => {
    haptics.selection();
    setContents((now) => withPieces(now, key, by));
  };

  const isAllNoSugar = !isEmpty && picks.every(({ option }) => option.kind === 'no_sugar');
  const add = ({ key, kind: added, name: sweet }: MixOption): void => {
    if (!isAllNoSugar || added !== 'sugar') return change(key, 1);
    showQuestionAlert('No-sugar box', `Ye box abhi no-sugar hai. ${sweet} (sugar) daalein?`, [
      { text: 'Nahi', style: 'cancel' },
      { text: 'Haan, daalo', onPress: () => change(key, 1) },
    ]);
  };

  function applySaved({ items }: SavedMix): void {
    const box = contentsFromSavedMix(items, options);
    setContents(box.contents);
    mixes.setOpen(false);
    haptics.success();
    reportMissingPieces(box.missing);
  }

  async function remove(mix: SavedMix): Promise<void> {
    if (await mixes.remove(mix)) return;
    showErrorAlert('Delete nahi hua', 'Server ne mix delete nahi kiya — baad mein try karo.');
  }

  const removeSaved = (mix: SavedMix): void =>
    showQuestionAlert('Delete mix', `"${mix.name}" hataein?`, [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Delete', style: 'destructive', onPress: () => void remove(mix) },
    ]);

  async function doSaveShop(): Promise<void> {
    const shopName = newName?.trim();
    if (!shopName || isEmpty || busy) return;
    setBusy(true);
    const items = picks.map(({ option: { product, quality }, pcs }) => ({
      product_id: product.id,
      quality_id: Number(quality.id),
      pcs,
    }));
    const id = await saveMix({ name: shopName, scope: 'shop', items });
    setBusy(false);
    if (!id) return showErrorAlert('Save nahi hua', 'Server ne mix save nahi kiya — baad mein try karo.');
    setNewName(null);
    haptics.success();
    showSuccessAlert('Saved', `"${shopName}" shop mixes mein save ho gaya.`);
  }

  const columns = tileColumns(page);
  const cardWidth = Math.floor((page.width - 2 * spacing.md - GAP * (columns - 1)) / columns);
  const title = offered.has('chikki') ? 'Mix Sweets & Chikkis' : 'Mix Sweets';
  const several = boxes > 1 ? ` ${boxes} Boxes` : '';

  return (
    <Modal animationType="slide" onRequestClose={leave}>
      <View style={styles.page}>
        <MoneyHeader
          title={editing ? 'Edit Mix Box' : isEmpty ? title : name}
          titleLines={1}
          subtitle="Tap an item to add one piece"
          onBack={leave}
        >
          <SoftButton icon="bookmark" text="Saved" onPress={() => mixes.setOpen(true)} />
        </MoneyHeader>

        {(offered.has('chikki') || offered.has('no_sugar')) && (
          <ScrollRow contentContainerStyle={styles.kinds}>
            {KIND_FILTERS.filter(([one]) => one === 'all' || one === 'sugar' || offered.has(one)).map(
              ([one, text]) => (
                <Pill key={one} text={text} on={one === kind} onPress={() => setKind(one)} />
              ),
            )}
          </ScrollRow>
        )}

        <FlatList
          // A new key creates a new list. After a change of the filter it has to start at the top, and when a
          // tablet is rotated, an existing list cannot change its number of columns.
          key={`${kind} ${columns}`}
          style={styles.grid}
          contentContainerStyle={styles.gridContent}
          columnWrapperStyle={styles.gridRow}
          data={kind === 'all' ? options : options.filter((option) => option.kind === kind)}
          numColumns={columns}
          initialNumToRender={5}
          removeClippedSubviews
          keyboardShouldPersistTaps="handled"
          keyExtractor={({ key }) => key}
          renderItem={({ item: option }) => (
            <MixCard
              option={option}
              width={cardWidth}
              count={contents.get(option.key) ?? 0}
              onAdd={add}
              onMinus={change}
            />
          )}
          ListEmptyComponent={
            <View style={styles.empty}>
              <Icon name="package-variant" set="mci" size={40} color={colors.textFaint} />
              <Text style={styles.emptyText}>
                {options.length
                  ? 'Nothing in this range.'
                  : 'No sweets or chikkis found. Products in "Sweets", "Chikkies", or "No Sugar Sweets" show here.'}
              </Text>
            </View>
          }
        />

        <MixFooter>
          {newName === null ? (
            <MixTotalsBar
              name={name}
              totals={totals}
              boxes={boxes}
              onStep={(by) => setBoxes(boxes + by)}
              onBoxes={() => setBoxPopup(true)}
            />
          ) : (
            <MixNameBar
              name={newName}
              busy={busy}
              onChange={setNewName}
              onSave={() => void doSaveShop()}
              onCancel={() => setNewName(null)}
            />
          )}
          <MixActions
            isEmpty={isEmpty}
            submitLabel={editing ? `Update${several || ' Box'}` : `Add${several || ' to Cart'}`}
            amount={totals.amount * boxes}
            onClear={() => {
              haptics.light();
              setContents(EMPTY_BOX);
              setBoxes(1);
            }}
            onSaveAs={() => setNewName(newName ?? '')}
            onSubmit={() => {
              haptics.medium();
              onSave(name, picks, editing?.mixId, boxes);
            }}
          />
        </MixFooter>

        <BottomSheet visible={boxPopup} onClose={() => setBoxPopup(false)}>
          <BoxCountForm
            title="Enter Number of Boxes"
            subtitle="Customer ko is mix ke kitne boxes pack karne hain?"
            boxes={boxes}
            chipLabel={String}
            preview={(count) => [
              ['Pcs per box:', `${totals.pcs} pcs`],
              ['Total pieces:', `${totals.pcs * count} pcs`],
              ['Total weight:', cartWeightLabel(totals.grams * count)],
              ['Total Amount:', rupees(totals.amount * count)],
            ]}
            submitLabel={() => 'Set Boxes'}
            onClose={() => setBoxPopup(false)}
            onSet={setBoxes}
          />
        </BottomSheet>
        <SavedMixesSheet
          visible={mixes.isOpen}
          saved={mixes.saved}
          problem={mixes.error}
          onApply={applySaved}
          onDelete={removeSaved}
          onRetry={() => void mixes.reload()}
          onClose={() => mixes.setOpen(false)}
        />
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  kinds: { gap: 8, paddingHorizontal: spacing.md, paddingVertical: 10 },
  grid: { flex: 1 },
  gridContent: { gap: GAP, paddingHorizontal: spacing.md, paddingVertical: 2 },
  gridRow: { gap: GAP },
  empty: { alignItems: 'center', gap: spacing.md, paddingVertical: 70, paddingHorizontal: 30 },
  emptyText: { ...type.text, textAlign: 'center', color: colors.textMuted },
});
