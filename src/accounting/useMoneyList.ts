import { useState } from 'react';
import type { RangeKey } from '../foundation/kit/RangePills';
import { usePageData } from '../foundation/data/usePageData';
import { useDebounced } from '../foundation/data/useDebounced';
import type { Wanted } from './accountsClient';

const PAUSE_MS = 350;

type Options<Data> = {
  active: boolean;
  read: (wanted: Wanted) => Promise<Data>;
  /** What to say of a failure without words. */
  otherwise: string;
};

/** A list of money that the back office keeps: some days of it, and what somebody looks for in them. */
export function useMoneyList<Data>({ active, read, otherwise }: Options<Data>) {
  const [wanted, setWanted] = useState<Wanted>({ range: 'month', search: '' });
  const [search, setSearch] = useState('');
  const asked = useDebounced(search, search ? PAUSE_MS : 0);
  if (wanted.search !== asked) setWanted({ ...wanted, search: asked });

  const page = usePageData<Data, Wanted>({
    active,
    what: wanted,
    read,
    otherwise,
  });
  return {
    ...page,
    // Another span's money must not be read as the chosen one's.
    data: page.isFormer && page.error ? undefined : page.data,
    range: wanted.range,
    setRange: (range: RangeKey) => setWanted({ ...wanted, range }),
    search,
    setSearch,
  };
}

export type MoneyList<Data> = ReturnType<typeof useMoneyList<Data>>;
