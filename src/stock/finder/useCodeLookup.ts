import { useState } from 'react';
import { lookupBarcode } from '../../catalogue/scannedCode';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { describeError, isNetworkError } from '../../foundation/requests/failures';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { ScanGate } from '../../scanner/scanGate';
import { useScanBeep } from '../../scanner/useScanBeep';
import { type LookedUpProduct, toLookedUpProduct } from './lookedUpProduct';
import { findLot, type Lot, parseLotCode } from './lots';
import { clock } from '../../platform/clock';

/** A failed lookup, whose message is shown to the user as it is. */
class LookupError extends Error {}

async function lookUp(code: string, products: CatalogProduct[]): Promise<LookedUpProduct | Lot> {
  const lotCode = parseLotCode(code);
  if (!lotCode) {
    const product = await lookupBarcode(code, products);
    const found = product && toLookedUpProduct(product);
    if (found) return found;
    throw new LookupError(`Not in catalog: ${code}`);
  }
  const lot = await findLot(lotCode).catch((error: unknown) => {
    throw new LookupError(
      isNetworkError(error)
        ? `No internet — batch ${lotCode} cannot be looked up now`
        : `Batch ${lotCode}: ${describeError(error)}`,
    );
  });
  if (lot) return lot;
  throw new LookupError(`Batch ${lotCode} not found`);
}

type FinderOptions = { products: CatalogProduct[]; onFind: (found: LookedUpProduct | Lot) => void };

/**
 * Looks up the product or lot for each code that the camera detects. A new code replaces a lookup that is still
 * running.
 */
export function useCodeLookup({ products, onFind }: FinderOptions) {
  const [gate] = useState(() => new ScanGate());
  const beep = useScanBeep();
  const lookups = useLatestOnlyGuard();
  const [pendingCode, setPendingCode] = useState('');
  const [problem, setProblem] = useState('');
  const [flash, setFlash] = useState<{ ok: boolean; at: number } | null>(null);

  async function startLookup(code: string): Promise<void> {
    const isWanted = lookups.startRequest();
    setPendingCode(code);
    const found = await lookUp(code, products).catch((error: Error) => error);
    if (!isWanted()) return;
    setPendingCode('');
    if (!(found instanceof Error)) {
      setProblem('');
      return onFind(found);
    }
    beep.err();
    setFlash({ ok: false, at: clock.now() });
    setProblem(found.message);
  }

  return {
    /** The code that is being looked up. */
    pendingCode,
    /** Why the last lookup failed; empty if it did not. */
    problem,
    flash,
    /** Called each time the camera detects a code. */
    onDetected(data: string): void {
      const code = data.trim();
      if (!code || !gate.poll(code)) return;
      gate.take(code);
      beep.ok();
      setFlash({ ok: true, at: clock.now() });
      void startLookup(code);
    },
    /** Cancels the running lookup, because the user has opened something else. */
    cancel(): void {
      lookups.drop();
      setPendingCode('');
      setProblem('');
    },
  };
}
