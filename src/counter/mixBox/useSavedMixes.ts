import { useState } from 'react';
import { usePageData } from '../../foundation/data/usePageData';
import { deleteMix, fetchMixes, type SavedMix } from './savedMixes';

/** The saved mixes of the shop and one customer, loaded whenever their sheet is opened. */
export function useSavedMixes(isShown: boolean, customerMobile: string) {
  const [isOpen, setOpen] = useState(false);
  const { data, isPreviousData, error, reload, change } = usePageData({
    active: isShown && isOpen,
    params: customerMobile,
    read: fetchMixes,
    fallbackError: '',
  });
  return {
    isOpen,
    setOpen,
    /** Undefined until the mixes of this customer are loaded. */
    saved: isPreviousData ? undefined : data,
    error,
    reload,
    /** Returns false if the back office did not delete the mix. */
    async remove({ id }: SavedMix): Promise<boolean> {
      const isDeleted = await deleteMix(id);
      const isOther = (mix: SavedMix): boolean => mix.id !== id;
      if (isDeleted)
        change(({ shop, customer }) => ({ shop: shop.filter(isOther), customer: customer.filter(isOther) }));
      return isDeleted;
    },
  };
}
