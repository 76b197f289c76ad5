import { useEffect, useRef, useState } from 'react';
import { lookupBarcode } from '../catalogue/scannedCode';
import { useNewestWins } from '../foundation/data/newestWins';
import type { CatalogProduct } from '../foundation/records/saleRecords';
import { ScanGate } from './scanGate';
import { useScanBeep } from './useScanBeep';
import { clock } from '../platform/clock';

export type ScanVerdict = { ok: boolean; text: string };

type RecentScan = { id: string; name: string; time: string };

type Request = {
  products: CatalogProduct[];
  /** What the scans go into, for example one open bill. */
  destination?: string;
  closesAfterOne: boolean;
  onClose: () => void;
  onScannedProduct: (product: CatalogProduct) => ScanVerdict | void;
};

const RECENT_COUNT = 8;
const BANNER_MS = 2400;
const CLOSE_MS = 250;
/** Codes that the phone knows are resolved long before. */
const SLOW_MS = 300;

const timeLabel = (moment: number): string =>
  new Date(moment).toLocaleTimeString([], { hour: '2-digit', minute: '2-digit', second: '2-digit' });

/** One showing of the scanner: turns sightings into scans, resolves them and says how each ended. */
export function useCodeScans(request: Request) {
  const [gate] = useState(() => new ScanGate());
  const [count, setCount] = useState(0);
  const [recent, setRecent] = useState<RecentScan[]>([]);
  const [banner, setBanner] = useState<ScanVerdict | null>(null);
  const [flash, setFlash] = useState<{ ok: boolean; at: number } | null>(null);
  const [finished, setFinished] = useState(false);
  /** The code that the back office is still asked about; the next one has to wait for it. */
  const [asked, setAsked] = useState('');
  const beep = useScanBeep();
  const showing = useNewestWins();
  const busy = useRef(false);
  /** An answer that took a while meets the page as it is now, not as it was when the code was seen. */
  const latest = useRef(request);
  useEffect(() => {
    latest.current = request;
  });

  useEffect(() => {
    if (!banner) return;
    const timer = setTimeout(() => setBanner(null), BANNER_MS);
    return () => clearTimeout(timer);
  }, [banner]);

  useEffect(() => {
    if (!finished) return;
    const timer = setTimeout(() => latest.current.onClose(), CLOSE_MS);
    return () => clearTimeout(timer);
  }, [finished]);

  function tell(verdict: ScanVerdict): void {
    if (!verdict.ok) beep.err();
    setFlash({ ok: verdict.ok, at: clock.now() });
    setBanner(verdict);
  }

  function hand(product: CatalogProduct, seenAt: number): void {
    const verdict = latest.current.onScannedProduct(product);
    if (verdict) return tell(verdict);
    setCount((before) => before + 1);
    setRecent((before) =>
      [{ id: `${product.id}_${seenAt}`, name: product.name, time: timeLabel(seenAt) }, ...before].slice(
        0,
        RECENT_COUNT,
      ),
    );
    setBanner({ ok: true, text: `✅ Added: ${product.name}` });
    if (latest.current.closesAfterOne) setFinished(true);
  }

  async function resolve(code: string, seenAt: number): Promise<void> {
    const isShown = showing.ask();
    const { destination, products } = latest.current;
    const slow = setTimeout(() => setAsked(code), SLOW_MS);
    try {
      const product = await lookupBarcode(code, products);
      if (!isShown()) return;
      // Somebody else's bill is open by now: better scanned again than sold to the wrong customer.
      if (latest.current.destination !== destination) tell({ ok: false, text: `⚠️ Scan Error: ${code}` });
      else if (product) hand(product, seenAt);
      else tell({ ok: false, text: `⚠️ Unknown Barcode: ${code}` });
    } catch {
      if (isShown()) tell({ ok: false, text: `⚠️ Scan Error: ${code}` });
    }
    clearTimeout(slow);
    setAsked('');
    busy.current = false;
  }

  /** Called for every sighting of the camera. */
  function sight(data: string): void {
    const code = data.trim();
    if (!code || finished) return;
    if (!gate.poll(code) || busy.current) return;
    gate.take(code);
    busy.current = true;
    beep.ok();
    const now = clock.now();
    setFlash({ ok: true, at: now });
    void resolve(code, now);
  }

  return { count, recent, banner, flash, asked, sight };
}
