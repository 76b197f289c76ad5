import { useEffect, useEffectEvent, useState } from 'react';
import { showErrorAlert } from '../../foundation/alerts/alertStore';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { describeError } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import type { PickedFile } from '../../platform/photos';
import { askBillPhoto, purchaseBillPhotos } from './askBillPhoto';
import { type ReadBill, readBillPhoto, type ScanProblem } from './readBillPhoto';
import { findUnseenScan, markSeen } from './seenScans';
import { type BillPhotoUpload, startBillPhotoUpload } from './billPhotoUpload';

const QUESTION = {
  title: 'Scan Supplier Bill',
  message: 'Printed or handwritten — keep the whole bill in the photo, flat and in good light.',
  purpose: 'to scan a bill',
  quality: 0.55,
};

/** A scanned bill. Its photo may still be uploading, and is null for a scan from an earlier visit. */
export type FinishedScan = ReadBill & { photo: BillPhotoUpload | null };

export type ScanProgress = { percent: number; step: string };

type Options = {
  /** Whether the page is the visible one. */
  active: boolean;
  /** Loads the lists that a bill needs. That may take a while, so `mayOpen` is checked afterwards. */
  ensureInit: () => Promise<unknown>;
  /** Whether a bill may open by itself, because staff are not working on something else. */
  mayOpen: boolean;
  /** Opens the bill in the form. Returns false when another bill was started meanwhile. */
  onOpen: (scan: FinishedScan) => Promise<boolean>;
};

/** Scans photos of bills. A bill that cannot be opened at once is offered until it is opened or dismissed. */
export function useBillScan({ active, ensureInit, mayOpen, onOpen }: Options) {
  const [progress, setProgress] = useState<ScanProgress | null>(null);
  const [offered, setOffered] = useState<FinishedScan | null>(null);
  const [file, setFile] = useState<PickedFile | null>(null);
  const looks = useLatestOnlyGuard();

  function dismissScan({ jobId }: FinishedScan): void {
    void markSeen(jobId);
    setOffered((now) => (now?.jobId === jobId ? null : now));
  }

  async function open(scan: FinishedScan): Promise<void> {
    if (await onOpen(scan)) dismissScan(scan);
    else setOffered(scan);
  }

  const finish = useEffectEvent(async (scan: FinishedScan): Promise<void> => {
    haptics.success();
    if (mayOpen) await open(scan);
    else setOffered(scan);
  });
  const prepare = useEffectEvent(ensureInit);
  useEffect(() => {
    if (!file) return;
    let isWanted = true;
    const photo = startBillPhotoUpload(file);
    const onStep = (percent: number, step: string): void =>
      setProgress((now) => ({ step, percent: Math.max(now?.percent ?? 0, percent) }));
    async function read(picked: PickedFile): Promise<void> {
      const found = await readBillPhoto(picked, { onStep, isWanted: () => isWanted });
      if (!found) return;
      await prepare();
      if (isWanted) await finish({ ...found, photo });
    }
    read(file)
      .catch(({ title, message }: ScanProblem) => isWanted && showErrorAlert(title, message))
      .finally(() => {
        if (!isWanted) return;
        setProgress(null);
        setFile(null);
      });
    return () => {
      isWanted = false;
    };
  }, [file]);

  /** Looks for a scan that has finished after this page was left. */
  function lookForUnseenScan(): void {
    const isNewest = looks.startRequest();
    findUnseenScan().then(
      (found) => {
        if (!found || !isNewest()) return;
        setOffered((now) => now ?? { jobId: found.id, bill: found.result, photo: null });
      },
      () => {},
    );
  }
  const lookNow = useEffectEvent(lookForUnseenScan);
  useEffect(() => {
    if (active) lookNow();
  }, [active]);

  async function start(pick: () => Promise<PickedFile | undefined>): Promise<void> {
    try {
      const picked = await pick();
      if (!picked) return;
      setProgress({ percent: 10, step: 'Sending the photo…' });
      setFile(picked);
    } catch (error) {
      showErrorAlert('Scan not started', describeError(error, 'Try another photo.'));
    }
  }

  const startLate = useEffectEvent((photo: PickedFile) => void start(async () => photo));
  useEffect(() => purchaseBillPhotos().onRecovered((photo) => startLate(photo)), []);

  return {
    progress,
    /** Null while another bill is being scanned, which will open by itself. */
    offered: progress ? null : offered,
    lookForUnseenScan,
    open,
    dismissScan,
    ask(): void {
      haptics.light();
      askBillPhoto(QUESTION, (pick) => void start(pick));
    },
  };
}
