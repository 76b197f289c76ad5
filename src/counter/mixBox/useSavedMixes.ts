import { useState } from 'react';
import { usePageData } from '../../foundation/data/usePageData';
import { deleteMix, fetchMixes, type SavedMix } from './savedMixes';

/** The saved mixes of the shop and of one customer, read whenever somebody looks at them. */
export function useSavedMixes(isShown: boolean, customerMobile: string) {
  const [isOpen, setOpen] = useState(false);
  const { data, isFormer, error, reload, change } = usePageData({
    active: isShown && isOpen,
    what: customerMobile,
    read: fetchMixes,
    otherwise: '',
  });
  return {
    isOpen,
    setOpen,
    /** None until they are loaded for this customer. */
    saved: isFormer ? undefined : data,
    error,
    reload,
    /** False when the back office did not delete it. */
    async remove({ id }: SavedMix): Promise<boolean> {
      const isDeleted = await deleteMix(id);
      const isOther = (mix: SavedMix): boolean => mix.id !== id;
      if (isDeleted)
        change(({ shop, customer }) => ({ shop: shop.filter(isOther), customer: customer.filter(isOther) }));
      return isDeleted;
    },
  };
}
