import { useEffect, useRef, useState } from 'react';
import { lookupBarcode } from '../catalogue/scannedCode';
import { useNewestWins } from '../foundation/data/newestWins';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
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
/** Gone from view for so long, a code may be that of another pack, or of one that a hand has shaken. */
const BLINK_MS = 200;
/** Codes that the phone knows are resolved long before. */
const SLOW_MS = 300;

const timeLabel = (moment: number): string =>
  new Date(moment).toLocaleTimeString([], { hour: '2-digit', minute: '2-digit', second: '2-digit' });

/** One showing of the scanner: turns sightings into scans, resolves them and says how each ended. */
export function useCodeScans(request: Request) {
  const [gate] = useState(() => new ScanGate());
  const [count, setCount] = useState(0);
  const [recent, setRecent] = useState<RecentScan[]>([]);
  const [banner, setBanner] = useState<(ScanVerdict & { mayRepeat?: boolean }) | null>(null);
  const [flash, setFlash] = useState<{ ok: boolean; at: number } | null>(null);
  const [finished, setFinished] = useState(false);
  /** The code that the back office is still asked about; the next one has to wait for it. */
  const [asked, setAsked] = useState('');
  const beep = useScanBeep();
  const showing = useNewestWins();
  const busy = useRef(false);
  const sighted = useRef({ code: '', at: -Infinity });
  /** What was counted last, and where it went. */
  const counted = useRef<{ code: string; product: CatalogProduct; destination?: string } | null>(null);
  /** An answer that took a while meets the page as it is now, not as it was when the code was seen. */
  const latest = useRef(request);
  useEffect(() => {
    latest.current = request;
  });

  useEffect(() => {
    // Whether another one is to be counted waits for an answer.
    if (!banner || (banner.mayRepeat && !banner.ok)) return;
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

  function hand(product: CatalogProduct, code: string, seenAt: number): void {
    const { destination, closesAfterOne, onScannedProduct } = latest.current;
    const verdict = onScannedProduct(product);
    counted.current = verdict ? null : { code, product, destination };
    if (verdict) return tell(verdict);
    setCount((before) => before + 1);
    setRecent((before) =>
      [{ id: `${product.id}_${seenAt}`, name: product.name, time: timeLabel(seenAt) }, ...before].slice(
        0,
        RECENT_COUNT,
      ),
    );
    setBanner({ ok: true, text: `✅ Added: ${product.name}`, mayRepeat: !closesAfterOne });
    if (closesAfterOne) setFinished(true);
  }

  /** One more of what was counted last. */
  function repeat(): void {
    const last = counted.current;
    if (!last || last.destination !== latest.current.destination) return setBanner(null);
    beep.ok();
    hand(last.product, last.code, clock.now());
  }

  /** Only the person can tell whether this is another pack: too few would be given away, too many paid for nothing. */
  function askAgain(): void {
    const { product } = counted.current!;
    beep.err();
    setBanner({ ok: false, text: `${product.name} is counted once. Another pack?`, mayRepeat: true });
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
      else if (product) hand(product, code, seenAt);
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
    const { code: before, at } = sighted.current;
    sighted.current = { code, at: performance.now() };
    const isBack = code === before && performance.now() - at >= BLINK_MS;
    const isNew = gate.poll(code);
    if (busy.current) return;
    if (!isNew) return void (isBack && code === counted.current?.code && askAgain());
    gate.take(code);
    busy.current = true;
    beep.ok();
    const now = clock.now();
    setFlash({ ok: true, at: now });
    void resolve(code, now);
  }

  return { count, recent, banner, flash, asked, sight, repeat };
}
