import { useEffect, useState, useSyncExternalStore } from 'react';
import { netStatus } from '../requests/netStatus';
import { offlineBillingStorage, onBillsQueued } from './billingStorage';
import { outbox } from './outbox';

const READ_EVERY_MS = 15_000;

/** Whether the app has a connection, and how much waits on the phone or was refused. */
export function useOffline() {
  const online = useSyncExternalStore(netStatus.subscribe, netStatus.isOnline);
  const [jobs, setJobs] = useState({ pending: 0, failed: 0 });
  const [bills, setBills] = useState({ pending: 0, refused: 0 });

  useEffect(() => {
    // The last count stands while the phone cannot read the queue.
    const readBills = () => void offlineBillingStorage.countOfflineBills().then(setBills, () => {});
    const readAll = () => {
      void outbox.counts().then(setJobs);
      readBills();
    };
    readAll();
    const timer = setInterval(readAll, READ_EVERY_MS);
    const unsubscribe = [
      onBillsQueued.add(readBills),
      outbox.subscribe((event) => {
        if (event.type === 'change') setJobs({ pending: event.pending, failed: event.failed });
        else readAll();
      }),
    ];
    return () => {
      clearInterval(timer);
      for (const stop of unsubscribe) stop();
    };
  }, []);

  return { online, pending: jobs.pending + bills.pending, failed: jobs.failed + bills.refused };
}
