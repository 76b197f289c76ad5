import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { showSuccessAlert, showWarningAlert } from '../foundation/alerts/alertStore';
import { CLOSES_WITHOUT_ASKING } from '../foundation/forms/useForm';
import { label } from '../foundation/look/formStyles';
import { Field } from '../foundation/kit/Field';
import { FormSheet } from '../foundation/kit/FormSheet';
import { NumberPresets } from '../foundation/kit/NumberPresets';
import { SideBySide } from '../foundation/kit/SideBySide';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';
import { useNamedLock } from '../foundation/turns/useNamedLock';
import { withSoftTimeout } from '../foundation/turns/withSoftTimeout';
import { readWholeNumber, valueOr } from '../foundation/texts/typedInput';
import { valueOrWarn } from '../foundation/alerts/valueOrWarn';
import { haptics } from '../platform/haptics';
import { PrinterError } from '../printing/labelPrinter';
import { sackTagsJob } from '../printing/sackTagsJob';
import { printLabels } from '../printing/printLabels';
import { findSack } from './godowns';
import { loadNextTagNumber, saveNextTagNumber } from './nextTagNumber';
import { tellPrintFailure } from './printSticker';
import { tagCodeOfNumber } from './tagCode';
import { TagPreview } from './TagPreview';

const UNPAIRED_MESSAGE =
  'No paired Bluetooth thermal printer detected. Please connect your printer in the Labels screen first.';
const MAX_TAGS = 200;
const PRESET_COUNTS = [10, 20, 50, 100];

/** What was entered for the next tags to print. Without a `start`, numbering continues after the last printed tag. */
type TagRun = { start: string | null; amount: string };
export const DEFAULT_TAG_RUN: TagRun = { start: null, amount: '20' };

type Props = {
  /** Kept by the page, so that the entries are still there after the user has left to pair a printer. */
  run: TagRun;
  onChange: (change: Partial<TagRun>) => void;
  onClose: () => void;
};

/** Whether printing stopped midway, so that some tags may have come out. */
const isInterrupted = (error: unknown): boolean =>
  error instanceof PrinterError && error.trouble === 'interrupted';

/**
 * How long to check numbers in the back office. Tags can also be printed offline, so a slow connection must not block
 * them.
 */
const CHECK_TIMEOUT_MS = 3000;

/**
 * Returns the first of these numbers whose tag is already on a sack; undefined if there is none or the check took too
 * long.
 */
async function findUsedTag(...serials: number[]): Promise<number | undefined> {
  const lookups = serials.map((serial) => findSack(tagCodeOfNumber(serial)).catch(() => null));
  const sacks = await withSoftTimeout(CHECK_TIMEOUT_MS, Promise.all(lookups));
  return serials.find((_, nth) => sacks?.[nth]);
}

/**
 * Sheet for printing numbered tags. What a sack contains is entered later, when its tag is scanned for the first
 * time.
 */
export function BlankTagsSheet({ run, onChange, onClose }: Props) {
  const { amount } = run;
  const [next, setNext] = useState(0);
  const printing = useNamedLock('sack tags');
  const { running } = printing;
  useEffect(() => {
    // While tags are still being printed, the next free number is not known yet.
    if (!running) void loadNextTagNumber().then(setNext);
  }, [running]);
  const text = run.start ?? String(next || '');
  const start = valueOr(readWholeNumber(text), 0);
  const count = valueOr(readWholeNumber(amount), 0);

  /**
   * Prints tags and then moves on to the next free number. It does so even after an interruption, because the tags
   * that came out may already be on sacks, and no number may be used twice.
   */
  async function printTags(serial: number, tags: number): Promise<void> {
    // Reprinting a spoilt tag with a lower number must not set the counter back.
    const nextNumber = Math.max(next, serial + tags);
    const saveNextNumber = (): Promise<void> => {
      setNext(nextNumber);
      onChange({ start: null });
      return saveNextTagNumber(nextNumber);
    };
    try {
      await printLabels((roll) => sackTagsJob(serial, tags, roll));
    } catch (error) {
      if (isInterrupted(error)) await saveNextNumber();
      throw error;
    }
    await saveNextNumber();
  }

  async function print(): Promise<void> {
    if (start < 1 || count < 1 || count > MAX_TAGS)
      return showWarningAlert(
        'Invalid Input',
        `Please enter a valid start number and tag count (1 to ${MAX_TAGS}).`,
      );
    const usedTag = await findUsedTag(start, start + count - 1);
    if (usedTag)
      return showWarningAlert(
        `Tag #${usedTag} Is On a Sack`,
        `Begin with another number, such as ${Math.max(next, usedTag + 1)}.`,
      );
    try {
      await printTags(start, count);
    } catch (error) {
      return tellPrintFailure(error, 'Could not send print job to Bluetooth printer.', UNPAIRED_MESSAGE);
    }
    haptics.success();
    showSuccessAlert(
      'Print Successful',
      `Sent ${count} blank QR sack tags (#${start} to #${start + count - 1}) to thermal printer with continuous calibration.`,
    );
    onClose();
  }

  async function printOne(): Promise<void> {
    const serial = valueOrWarn('Starting Serial Number', readWholeNumber(text), 0);
    if (serial === undefined) return;
    const first = serial || next;
    haptics.medium();
    try {
      await printTags(first, 1);
    } catch (error) {
      return tellPrintFailure(error, 'Could not send test tag to Bluetooth printer.', UNPAIRED_MESSAGE);
    }
    haptics.success();
    showSuccessAlert(
      'Test Tag Printed',
      `Printed 1 sample tag (#${String(first).padStart(5, '0')}) with 0 extra feeds. Check alignment on your 50×25mm roll.`,
    );
  }

  return (
    <FormSheet
      form={CLOSES_WITHOUT_ASKING}
      big
      title="Print Blank Bag Tags"
      subtitle="Serialized QR labels for warehouse bags"
      submitLabel={`Print ${count} Tags`}
      busy={running}
      onClose={onClose}
      onSubmit={() => void printing.start(print)}
    >
      <Text style={styles.hint}>
        Prints blank serialized QR roll (e.g. KVR-LOT:01001) on the shop thermal printer. Take the roll to the
        godown to stick on incoming sacks and scan to assign.
      </Text>
      <Text style={[label, styles.caption]}>50 × 25 mm Thermal Tag Preview (WYSIWYG)</Text>
      <TagPreview serial={start || next} />
      <SideBySide>
        <Field
          big
          label="Starting Serial Number"
          value={text}
          onChange={(start) => onChange({ start })}
          reads={readWholeNumber}
          placeholder={String(next)}
        />
        <Field
          big
          label="Quantity to Print (Labels)"
          value={amount}
          onChange={(typed) => onChange({ amount: typed })}
          reads={readWholeNumber}
          placeholder="20"
        />
      </SideBySide>
      <NumberPresets
        big
        values={PRESET_COUNTS}
        current={amount}
        textOf={(value) => `${value} pcs`}
        onPick={(value) => {
          haptics.selection();
          onChange({ amount: String(value) });
        }}
      />
      <SoftButton
        icon="printer"
        text="Test 1 Tag"
        disabled={running}
        style={styles.test}
        onPress={() => void printing.start(printOne)}
      />
    </FormSheet>
  );
}

const styles = StyleSheet.create({
  hint: { ...type.text, color: colors.textSecondary },
  caption: { textAlign: 'center' },
  test: { height: 48 },
});
