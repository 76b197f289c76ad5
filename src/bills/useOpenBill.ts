import { useEffect, useEffectEvent } from 'react';
import { tellFailure } from '../foundation/alerts/alertStore';
import { usePageData } from '../foundation/data/usePageData';

type Opening<Bill> = {
  id: number;
  read: (id: number) => Promise<Bill>;
  /** Heads the reason why it cannot be shown. */
  title: string;
  otherwise: string;
  onClose: () => void;
};

/** A bill that was pressed in a list. One that cannot be had says why and closes. */
export function useOpenBill<Bill>({ id, read, title, otherwise, onClose }: Opening<Bill>) {
  const { data, error, reload } = usePageData({ active: true, what: id, read, otherwise });
  const giveUp = useEffectEvent((problem: string) => {
    tellFailure(title, problem);
    onClose();
  });
  const isLost = !data && !!error;
  useEffect(() => {
    if (isLost) giveUp(error);
  }, [isLost, error]);
  return { bill: data, reload };
}
