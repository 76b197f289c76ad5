import { useState } from 'react';
import { showInAppToast, tellFailure, tellMissing } from '../../foundation/alerts/alertStore';
import { reasonOf } from '../../foundation/requests/failures';
import { useOneAtATime } from '../../foundation/turns/useOneAtATime';
import { readAmount, plainTyped, readMobile, readWhole, valueOr } from '../../foundation/texts/typed';
import { askAbout } from '../../foundation/alerts/askAbout';
import { haptics } from '../../platform/haptics';
import { PrinterError } from '../../printing/labelPrinter';
import { printLabels } from '../../printing/printLabels';
import { jobFromBase64 } from '../../printing/tspl';
import { renderShippingLabel, type ShipForm } from './shippingClient';

/** What the courier collects at the door; 0 for a parcel that is paid. */
export const codOf = ({ cod_amount }: ShipForm): number => valueOr(readAmount(cod_amount), 0);

/** A courier sorts by city and state, which many a customer's record lacks. */
function hasTown({ to_city, to_state }: ShipForm): boolean {
  const missing = [!to_city.trim() && 'City', !to_state.trim() && 'State'].filter(Boolean).join(' and ');
  if (missing) tellMissing(`${missing} Needed`, 'The courier sorts parcels by city and state.');
  return !missing;
}

/** Whether nothing of what is typed has to be asked about first. */
const isClear = (form: ShipForm): boolean =>
  hasTown(form) &&
  askAbout('Mobile', readMobile(form.to_phone), '') !== undefined &&
  askAbout('Cash on delivery', readAmount(form.cod_amount), '') !== undefined &&
  askAbout('Pieces', readWhole(form.pieces), '') !== undefined &&
  askAbout('Copies', readWhole(form.copies), '') !== undefined;

/** What a label shows. */
const looksOf = (form: ShipForm): string => JSON.stringify({ ...form, save_to_crm: false });

/** Draws the label of what is filled in, and prints it. */
export function useShipLabel(form: ShipForm, onPrinted: (form: ShipForm) => void) {
  const [drawn, setDrawn] = useState({ looks: '', picture: '' });
  const drawing = useOneAtATime('parcel preview');
  const printing = useOneAtATime('parcel label');

  /** Answers the print job. */
  async function draw(wanted: ShipForm): Promise<string> {
    const cash = codOf(wanted);
    const { pngB64, tsplB64 } = await renderShippingLabel({
      ...wanted,
      to_phone: valueOr(readMobile(wanted.to_phone), ''),
      to_pincode: plainTyped(wanted.to_pincode),
      pieces: String(valueOr(readWhole(wanted.pieces), '')),
      copies: String(valueOr(readWhole(wanted.copies), '')),
      cod_amount: cash ? String(cash) : '',
    });
    setDrawn({ looks: looksOf(wanted), picture: pngB64 });
    return tsplB64;
  }

  async function preview(): Promise<void> {
    try {
      await draw({ ...form, save_to_crm: false });
    } catch (error) {
      tellFailure('Preview failed', reasonOf(error, 'Try again'));
    }
  }

  async function print(): Promise<void> {
    haptics.medium();
    try {
      await printLabels(async () => {
        const job = await draw(form);
        if (!job) throw new Error('Server sent no print job');
        return jobFromBase64(job);
      });
    } catch (error) {
      haptics.error();
      const isAway = error instanceof PrinterError && error.trouble !== 'interrupted';
      return tellFailure(
        'Print failed',
        isAway
          ? 'Label printer not connected. Pair it once on the Labels page.'
          : reasonOf(error, 'Try again'),
      );
    }
    haptics.success();
    showInAppToast('success', `Label for ${form.to_name.trim()} printed`);
    onPrinted(form);
  }

  return {
    /** In base64; empty once something else is filled in. */
    picture: drawn.looks === looksOf(form) ? drawn.picture : '',
    isDrawing: drawing.running,
    isPrinting: printing.running,
    preview: () => isClear(form) && void drawing.start(preview),
    print: () => isClear(form) && void printing.start(print),
  };
}
