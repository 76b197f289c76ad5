import { useEffect, useState } from 'react';
import type { MasterUnit } from '../productRecords';
import { fetchUnits } from '../productsClient';

/** The units that products are sold in, read once somebody needs them, and how to ask again where there are none. */
export function useUnits(needed: boolean) {
  const [units, setUnits] = useState<MasterUnit[]>([]);
  const [loading, setLoading] = useState(true);
  useEffect(() => {
    if (!loading || !needed) return undefined;
    let wanted = true;
    fetchUnits()
      .catch((error: unknown): MasterUnit[] => {
        console.warn('Failed to load units master', error);
        return [];
      })
      .then((fresh) => {
        if (!wanted) return;
        setUnits(fresh);
        setLoading(false);
      });
    return () => {
      wanted = false;
    };
  }, [loading, needed]);
  return {
    units,
    loading,
    reloadIfNone(): void {
      if (!units.length) setLoading(true);
    },
  };
}

export type Units = ReturnType<typeof useUnits>;
