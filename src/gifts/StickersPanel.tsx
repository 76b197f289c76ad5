import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ToastType } from '../foundation/alerts/alertStore';
import { BigButton } from '../foundation/kit/BigButton';
import { Field } from '../foundation/kit/Field';
import { Hint } from '../foundation/kit/Hint';
import { Panel } from '../foundation/kit/Panel';
import { formatIndianNumber } from '../foundation/texts/numbers';
import { describeError } from '../foundation/requests/failures';
import { useNamedLock } from '../foundation/turns/useNamedLock';
import { readWholeNumber, valueOr } from '../foundation/texts/typedInput';
import { haptics } from '../platform/haptics';
import { printLabels } from '../printing/printLabels';
import { type GiftPage, reportPrintedStickers } from './giftClient';
import { giftStickerJob, limitStickerCopies, MAX_STICKER_COPIES } from './giftSticker';

type Props = {
  gift: GiftPage;
  showToast: (type: ToastType, message: string) => void;
  onChanged: () => void;
};

/** Prints the stickers for a buyer's boxes. */
export function StickersPanel({ gift, showToast, onChanged }: Props) {
  const [typed, setTyped] = useState<string | null>(null);
  /** Print progress; null for a print that was started before this panel was mounted. */
  const [percent, setPercent] = useState<number | null>(null);
  const { running, start } = useNamedLock(`gift ${gift.id}: stickers`);
  // The suggested number of copies: boxes that have no sticker yet.
  const boxesLeft = Math.max(0, (gift.boxes || 1) - gift.stickers);
  const text = typed ?? String(boxesLeft || '');
  const wanted = valueOr(readWholeNumber(text), 0);

  async function print(): Promise<void> {
    const copies = limitStickerCopies(wanted);
    haptics.medium();
    setPercent(0);
    try {
      await printLabels((roll) => giftStickerJob(gift.code, copies, roll), setPercent);
    } catch (error) {
      haptics.error();
      return showToast('error', describeError(error, 'Print failed'));
    }
    haptics.success();
    showToast('success', `${copies} sticker${copies > 1 ? 's' : ''} sent to the printer`);
    void reportPrintedStickers(gift, copies).then(onChanged);
    // The field now shows how many stickers are still to be printed. If it is empty, the next press prints one.
    const rest = Math.max(0, wanted - copies);
    setTyped((now) => (now === typed ? String(rest || '') : now));
  }

  return (
    <Panel
      title="Box Stickers"
      sub={`Same QR on every box · 50×25 roll · printed so far ${formatIndianNumber(gift.stickers)}`}
    >
      <View style={styles.form}>
        <Field label="Copies" value={text} onChange={setTyped} reads={readWholeNumber} />
        {wanted > MAX_STICKER_COPIES && (
          <Hint text={`The printer gets ${MAX_STICKER_COPIES} at a time. Print again for the rest.`} />
        )}
        <BigButton
          submits
          icon="printer"
          text="Print Stickers"
          busy={running}
          busyText={percent === null ? 'Printing…' : `Printing ${percent}%`}
          onPress={() => void start(print)}
        />
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({ form: { gap: 12 } });
