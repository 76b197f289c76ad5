import { showErrorAlert, showSuccessAlert } from '../foundation/alerts/alertStore';
import { describeError } from '../foundation/requests/failures';
import { dayInIndia } from '../foundation/texts/time';
import { haptics } from '../platform/haptics';
import { PrinterError } from '../printing/labelPrinter';
import { printLabels } from '../printing/printLabels';
import { renderLabel } from '../printing/renderLabel';
import { jobFromBase64 } from '../printing/tspl';
import type { GodownStock } from './godowns';

/** Tells the user why printing has failed or was interrupted. */
export function tellPrintFailure(error: unknown, fallbackMessage: string, unpairedMessage: string): void {
  haptics.error();
  const isUnpaired = error instanceof PrinterError && error.trouble === 'unpaired';
  if (isUnpaired) showErrorAlert('Printer Not Connected', unpairedMessage);
  else showErrorAlert('Print Failed', describeError(error, fallbackMessage));
}

/** Prints one sticker for a grade, with today as its production date. */
export async function printSticker({
  product_id,
  quality_id,
  product_name,
  quality_name,
}: GodownStock): Promise<void> {
  haptics.medium();
  try {
    await printLabels(async (roll) => {
      const { tsplB64 } = await renderLabel({
        ...roll,
        type: 'sticker',
        productId: product_id,
        qualityId: quality_id,
        variationId: 0,
        mfg: dayInIndia(),
        copies: 1,
        want: 'tspl',
      });
      if (!tsplB64) throw new Error('Server returned no label print job');
      return jobFromBase64(tsplB64);
    });
  } catch (error) {
    return tellPrintFailure(
      error,
      'Could not print product label.',
      'Please pair and connect your Bluetooth thermal printer in the Labels screen first.',
    );
  }
  haptics.success();
  showSuccessAlert('Label Printed', `Printed 50×25mm sticker for ${product_name} (${quality_name}).`);
}
