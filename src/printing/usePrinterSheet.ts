import { useState } from 'react';
import { showErrorAlert, showQuestionAlert } from '../foundation/alerts/alertStore';
import { rawErrorMessage } from '../foundation/requests/failures';
import { dayInIndia } from '../foundation/texts/time';
import { haptics } from '../platform/haptics';
import { logLabelPrint } from './labelLog';
import { connectPrinter, type SavedPrinter } from './labelPrinter';
import type { LabelRoll } from './labelRolls';
import { printLabels } from './printLabels';
import { type FoundPrinter, scanPrinters } from './scanPrinters';
import { testLabelJob } from './testLabelJob';

/** What the printer sheet shows and does. A search or test print continues while the sheet is closed. */
export function usePrinterSheet(roll: LabelRoll) {
  const [scanning, setScanning] = useState(false);
  const [found, setFound] = useState<FoundPrinter[]>([]);
  /** The id of the printer that is being connected; empty if none is. */
  const [linking, setLinking] = useState('');
  const [testing, setTesting] = useState(false);

  async function scan(): Promise<void> {
    setScanning(true);
    setFound([]);
    try {
      await scanPrinters(setFound);
    } catch (error) {
      showErrorAlert('Bluetooth', rawErrorMessage(error, 'Scan failed'));
    }
    setScanning(false);
  }

  async function connect(printer: FoundPrinter | SavedPrinter): Promise<void> {
    setLinking(printer.id);
    try {
      await connectPrinter(printer);
      haptics.success();
      setFound([]);
    } catch (error) {
      showErrorAlert('Could not connect', rawErrorMessage(error));
    }
    setLinking('');
  }

  async function test(): Promise<void> {
    setTesting(true);
    try {
      await printLabels((settings) => testLabelJob(roll, settings));
      haptics.success();
      void logLabelPrint({
        productId: 0,
        productName: 'Printer Test Page',
        qualityName: '',
        packLabel: '',
        copies: 1,
        labelType: `Test (${roll.size} mm)`,
        mfgDate: dayInIndia(),
        isTestPrint: true,
      });
    } catch (error) {
      showErrorAlert('Test failed', rawErrorMessage(error));
    }
    setTesting(false);
  }

  const askForTest = (): void =>
    showQuestionAlert(
      'Print Test Label?',
      `This will print 1 test label on your ${roll.size} mm roll.\n\nUse this only to check printer alignment & darkness. Do you want to proceed?`,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Print Test Label', onPress: () => void test() },
      ],
    );

  return { scanning, found, linking, testing, scan, connect, askForTest };
}
