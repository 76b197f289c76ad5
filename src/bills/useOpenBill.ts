import { useEffect, useEffectEvent } from 'react';
import { showErrorAlert } from '../foundation/alerts/alertStore';
import { usePageData } from '../foundation/data/usePageData';

type OpenBillOptions<Bill> = {
  id: number;
  read: (id: number) => Promise<Bill>;
  /** Title of the alert if the bill cannot be loaded. */
  title: string;
  fallbackError: string;
  onClose: () => void;
};

/** Loads a bill that was pressed in a list. If that fails, it shows the reason and closes the bill. */
export function useOpenBill<Bill>({ id, read, title, fallbackError, onClose }: OpenBillOptions<Bill>) {
  const { data, error, reload } = usePageData({ active: true, params: id, read, fallbackError });
  const giveUp = useEffectEvent((problem: string) => {
    showErrorAlert(title, problem);
    onClose();
  });
  const hasFailed = !data && !!error;
  useEffect(() => {
    if (hasFailed) giveUp(error);
  }, [hasFailed, error]);
  return { bill: data, reload };
}
