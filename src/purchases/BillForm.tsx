import { useEffect, useEffectEvent, useState } from 'react';
import { Keyboard, ScrollView, StyleSheet, View } from 'react-native';
import { tellNotBooked } from '../accounting/bookingAlerts';
import { showInAppAlert } from '../foundation/alerts/alertStore';
import { BigButton } from '../foundation/kit/BigButton';
import { Field } from '../foundation/kit/Field';
import { FitText } from '../foundation/kit/FitText';
import { IconButton } from '../foundation/kit/IconButton';
import { PageSheet } from '../foundation/kit/PageSheet';
import { SoftButton } from '../foundation/kit/SoftButton';
import { TabPills } from '../foundation/kit/TabPills';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/labels';
import { useNewestWins } from '../foundation/newestWins';
import { roundPaise } from '../foundation/numbers';
import { NoAnswerError, UnreadableError } from '../foundation/requests/failures';
import { colors, fonts, SCREEN_X, SECTION_Y } from '../foundation/tokens';
import { haptics } from '../platform/haptics';
import { AMBER } from './amber';
import { mappingsOf, saveBodyOf } from './billBody';
import { duplicateOf, faultOf } from './billChecks';
import { BillPaymentPanel } from './BillPaymentPanel';
import { BillPhotoViewer } from './BillPhotoViewer';
import { BillSheets, type OpenSheet, productWantedBy } from './BillSheets';
import type { PurchaseEditorProps } from './editorProps';
import { type EnteredBill, enteredBill, type Entries, repeatedGrades, withGst } from './enteredBill';
import { LineRow } from './LineRow';
import type { LinkSuggestion } from './linkSuggestions';
import { PrintedBand } from './PrintedBand';
import { todayIST } from './purchaseDates';
import { type PurchaseLine, relinked } from './purchaseLine';
import { savePurchaseBill, saveSupplierItemMapping } from './purchasesClient';
import type { PurchaseSeed } from './purchaseSeed';
import { SupplierPanel } from './SupplierPanel';
import { TotalsPanel } from './TotalsPanel';
import { useBillPhoto } from './useBillPhoto';

type Props = Omit<PurchaseEditorProps, 'seed'> & {
  seed: PurchaseSeed;
  /** What was entered at an earlier time. */
  firstEntries: Entries;
  /** A save has failed after the form was left. */
  onLeftUnsaved: (entries: Entries) => void;
};

/** Whoever left the words of a scan behind would have to scan again. */
const isRead = ({ purchaseId, lines }: PurchaseSeed): boolean => !purchaseId && lines.length > 0;

function savedText({ voucherNo, totals, allocated, paidNow }: EnteredBill, savedTotal: number): string {
  const total = savedTotal || totals.total;
  const owed = roundPaise(total - allocated - paidNow);
  return `${voucherNo.trim()} saved · ${rupees(total)} · ${owed > 0 ? `${rupees(owed)} to pay` : 'paid'}`;
}

/** One supplier's bill, from its first line to its save. */
export function BillForm({
  seed,
  firstEntries,
  init,
  bills,
  onTouched,
  onClose,
  onSaved,
  onUnanswered,
  onLeftUnsaved,
  ...lists
}: Props) {
  const [entries, setEntries] = useState(firstEntries);
  const [sheet, setSheet] = useState<OpenSheet | null>(
    seed.scanSupplier && !seed.supplierId && !firstEntries.supplierId ? { kind: 'supplier' } : null,
  );
  const [viewing, setViewing] = useState(false);
  const [saving, setSaving] = useState(false);
  /** A save that got no answer, as it was sent: the same again counts only once. */
  const [unanswered, setUnanswered] = useState('');
  const opening = useNewestWins();

  const enter = (part: Entries): void => setEntries((now) => ({ ...now, ...part }));
  const alterLines = (change: (lines: PurchaseLine[]) => PurchaseLine[]): void =>
    setEntries((now) => ({ ...now, lines: change(now.lines ?? seed.lines) }));
  const photo = useBillPhoto((photoUrl) => enter({ photoUrl }));

  const bill = enteredBill(seed, entries, init);
  const { token, purchaseId } = seed;
  const { lines, nonGst, taxMode, party, totals, paidNow, toPay, unlinked, payMode, photoUrl } = bill;
  const isTouched = Object.keys(entries).length > 0;
  const isHeld = isTouched || saving;
  const touched = useEffectEvent(onTouched);
  useEffect(() => {
    if (isHeld) touched(token);
  }, [isHeld, token]);

  function leave(): void {
    // A save goes on by itself, and what it does not book comes back.
    if (saving || !(isTouched || isRead(seed))) return onClose();
    showInAppAlert('Leave this bill?', 'What you typed will be lost.', [
      { text: 'Keep Editing', style: 'cancel' },
      { text: 'Leave', style: 'destructive', onPress: onClose },
    ]);
  }

  async function save(isMeant = false): Promise<void> {
    if (saving) return;
    const fault = faultOf(bill);
    if (fault) {
      haptics.warning();
      return showInAppAlert('Check the bill', fault);
    }
    const body = saveBodyOf(bill, seed);
    const isSameAgain = JSON.stringify(body) === unanswered;
    const twin = !isMeant && !isSameAgain && duplicateOf(bill, bills, !!unanswered);
    if (twin)
      return showInAppAlert(
        'Already entered?',
        `${party?.name ?? 'This supplier'} bill ${bill.supplierBillNo || bill.voucherNo} is already saved as ${twin.voucherNo} (${rupees(twin.total)}).`,
        [
          { text: 'Cancel', style: 'cancel' },
          { text: 'Save Anyway', style: 'destructive', onPress: () => void save(true) },
        ],
      );
    // What is typed from now on would be in no save, and the next number may be another bill's by the next try.
    Keyboard.dismiss();
    haptics.medium();
    setSaving(true);
    const sent = { ...entries, voucherNo: bill.voucherNo };
    enter(sent);
    const isOpen = opening.ask();
    const arrived = await photo.arriving();
    if (arrived) body.bill_image_url = arrived;
    try {
      const total = await savePurchaseBill(body);
      const learned = mappingsOf(lines);
      if (learned.length) saveSupplierItemMapping(bill.supplierId, learned).catch(() => {});
      haptics.success();
      onSaved(savedText(bill, total), token);
    } catch (error) {
      tellNotBooked(error, 'Not saved');
      if (error instanceof NoAnswerError || error instanceof UnreadableError) {
        setUnanswered(JSON.stringify(body));
        onUnanswered();
      }
      if (!isOpen()) onLeftUnsaved(sent);
    }
    setSaving(false);
  }

  const change = (key: string, part: Partial<PurchaseLine>): void =>
    alterLines((now) => now.map((line) => (line.key === key ? { ...line, ...part } : line)));
  const remove = (key: string): void => {
    haptics.light();
    alterLines((now) => now.filter((line) => line.key !== key));
  };
  const relink = (line: PurchaseLine): void =>
    setSheet({ kind: 'items', replaced: line, search: line.productId ? '' : line.rawName || line.name });
  const link = (key: string, { product, grade }: LinkSuggestion): void =>
    alterLines((now) =>
      now.map((line) => (line.key === key ? relinked(line, product, grade, nonGst) : line)),
    );
  const wantProduct = (line: PurchaseLine): void => setSheet(productWantedBy(line));
  const repeated = repeatedGrades(lines);

  const today = todayIST();
  const paidPart = toPay > 0 && paidNow > 0;
  const footLabel = paidPart
    ? `Paying ${rupees(paidNow)}`
    : payMode !== 'Credit' || bill.lockedPayment
      ? 'Total'
      : 'On Udhaar';

  return (
    <PageSheet
      title={purchaseId ? `Edit ${bill.voucherNo}` : 'New Purchase'}
      subtitle={`${party?.name ?? 'No supplier yet'} · ${lines.length} ${lines.length === 1 ? 'item' : 'items'}`}
      onBack={leave}
      aside={
        <IconButton
          icon={photoUrl ? 'image' : 'camera'}
          label={photoUrl ? 'Show bill photo' : 'Add bill photo'}
          color={photoUrl ? colors.primary : undefined}
          size={40}
          busy={photo.running}
          onPress={photoUrl ? () => setViewing(true) : photo.ask}
        />
      }
      foot={
        <View style={styles.foot}>
          <View style={styles.sum}>
            <Text numberOfLines={1} style={styles.footLabel}>
              {footLabel}
            </Text>
            <FitText text={rupees(totals.total)} size={22} style={styles.total} />
          </View>
          <BigButton
            icon="check"
            text={purchaseId ? 'Update Bill' : 'Save Bill'}
            busy={saving}
            style={[styles.save, !lines.length && styles.dim]}
            onPress={() => void save()}
          />
        </View>
      }
    >
      <ScrollView keyboardShouldPersistTaps="handled" keyboardDismissMode="on-drag">
        <View style={styles.content} pointerEvents={saving ? 'none' : 'auto'}>
          <PrintedBand bill={bill} onEnter={enter} />
          <View style={styles.choices}>
            <TabPills
              tabs={[
                { key: 'gst', text: 'GST Bill' },
                { key: 'none', text: 'Non-GST Bill' },
              ]}
              value={nonGst ? 'none' : 'gst'}
              onChange={(key) => {
                const isNone = key === 'none';
                if (isNone !== nonGst) enter({ nonGst: isNone, lines: withGst(lines, isNone, init) });
              }}
            />
          </View>
          {!nonGst && (
            <View style={styles.choices}>
              <Text style={styles.hint}>Rates on the bill are</Text>
              <TabPills
                tabs={[
                  { key: 'without', text: 'Before GST' },
                  { key: 'with', text: 'Including GST' },
                ]}
                value={taxMode}
                onChange={(mode) => enter({ taxMode: mode })}
              />
            </View>
          )}
          <SupplierPanel
            party={party}
            scannedName={seed.scanSupplier?.name}
            onPress={() => setSheet({ kind: 'supplier' })}
          />
          <View style={styles.pair}>
            <View style={styles.half}>
              <Field
                label="Our Bill No"
                value={bill.voucherNo}
                onChange={(voucherNo) => enter({ voucherNo })}
                onBlur={() => {
                  // Left empty, it is the next number again.
                  if (!purchaseId && !bill.voucherNo.trim())
                    setEntries(({ voucherNo: _none, ...others }) => others);
                }}
                placeholder="PUR-101"
              />
            </View>
            <View style={styles.half}>
              <Field
                label="Supplier Bill No"
                value={bill.supplierBillNo}
                onChange={(supplierBillNo) => enter({ supplierBillNo })}
                placeholder="On their bill"
                autoCapitalize="characters"
              />
            </View>
          </View>
          <View style={styles.pair}>
            <View style={styles.half}>
              <Field
                label="Bill Date"
                value={bill.date}
                onChange={(text) => enter({ date: text.trim() })}
                placeholder="YYYY-MM-DD"
                maxLength={10}
              />
            </View>
            <View style={[styles.half, styles.days]}>
              <TabPills
                tabs={[
                  { key: today, text: 'Today' },
                  { key: todayIST(-1), text: 'Yesterday' },
                ]}
                value={bill.date}
                onChange={(date) => enter({ date })}
              />
            </View>
          </View>
          <View style={styles.heading}>
            <Text accessibilityRole="header" style={styles.title}>
              Items
            </Text>
            {unlinked > 0 && <Text style={styles.unlinked}>{`${unlinked} to link`}</Text>}
          </View>
          {lines.map((line, place) => (
            <LineRow
              key={line.key}
              line={line}
              nth={place + 1}
              nonGst={nonGst}
              amount={totals.lines[place]?.total ?? 0}
              isRepeated={repeated.has(line.gradeId)}
              init={init}
              onChange={change}
              onRemove={remove}
              onRelink={relink}
              onSuggestion={link}
              onNewProduct={wantProduct}
            />
          ))}
          <SoftButton
            icon="plus"
            text={lines.length ? 'Add Another Item' : 'Add Item'}
            style={styles.add}
            onPress={() => setSheet({ kind: 'items', replaced: null, search: '' })}
          />
          <TotalsPanel bill={bill} onEnter={enter} />
          <BillPaymentPanel bill={bill} banks={init?.banks ?? []} onEnter={enter} />
          <Field
            multiline
            label="Note"
            value={bill.note}
            onChange={(note) => enter({ note })}
            placeholder="Transport, LR no., anything to remember"
          />
          {!photoUrl && (
            <SoftButton icon="paperclip" text="Attach Bill Photo" busy={photo.running} onPress={photo.ask} />
          )}
        </View>
      </ScrollView>
      <BillSheets
        sheet={sheet}
        onSheet={setSheet}
        bill={bill}
        onEnter={enter}
        onLines={alterLines}
        init={init}
        {...lists}
      />
      {viewing && photoUrl && (
        <BillPhotoViewer
          url={photoUrl}
          onRemove={() => {
            enter({ photoUrl: null });
            setViewing(false);
          }}
          onClose={() => setViewing(false)}
        />
      )}
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  content: { width: '100%', maxWidth: 840, alignSelf: 'center', gap: SECTION_Y, padding: SCREEN_X },
  choices: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
  hint: { fontFamily: fonts.bodyMedium, fontSize: 13, color: colors.textSecondary },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  days: { justifyContent: 'flex-end', paddingBottom: 6 },
  heading: { flexDirection: 'row', alignItems: 'baseline', gap: 10, paddingTop: 4 },
  title: { fontFamily: fonts.bodyBold, fontSize: 16, color: colors.text },
  unlinked: { fontFamily: fonts.bodySemi, fontSize: 13, color: AMBER },
  add: { height: 46, borderRadius: 12 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  sum: { flex: 1 },
  footLabel: { fontFamily: fonts.bodyMedium, fontSize: 12.5, lineHeight: 17, color: colors.textMuted },
  total: { fontFamily: fonts.displayBold, color: colors.text },
  save: { flex: 1.2 },
  dim: { opacity: 0.55 },
});
