import { useEffect, useRef, useState } from 'react';
import { lookupBarcode } from '../catalogue/scannedCode';
import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { ScanGate } from './scanGate';
import { useScanBeep } from './useScanBeep';
import { clock } from '../platform/clock';

/** What the scanner shows after a scan. A page that checks each scan itself returns this. */
export type ScanVerdict = { ok: boolean; text: string };

type RecentScan = { id: string; name: string; time: string };

type ScannerOptions = {
  products: CatalogProduct[];
  /** Identifies what scanned products are added to, such as an open bill. */
  destination?: string;
  closesAfterOne: boolean;
  onClose: () => void;
  onScannedProduct: (product: CatalogProduct) => ScanVerdict | void;
};

const RECENT_COUNT = 8;
const BANNER_MS = 2400;
const CLOSE_DELAY_MS = 250;
/** If a code reappears after this long, it may be on another pack, or on the same one after a shake of the hand. */
const REAPPEARED_MS = 200;
/** Lookups that take longer than this are shown. Codes in the phone's catalogue are resolved much faster. */
const SHOW_LOOKUP_MS = 300;

const timeLabel = (moment: number): string =>
  new Date(moment).toLocaleTimeString([], { hour: '2-digit', minute: '2-digit', second: '2-digit' });

/**
 * State of an open scanner: turns detected codes into scans, looks up their products and shows the result of
 * each.
 */
export function useCodeScans(options: ScannerOptions) {
  const [gate] = useState(() => new ScanGate());
  const [count, setCount] = useState(0);
  const [recent, setRecent] = useState<RecentScan[]>([]);
  const [banner, setBanner] = useState<(ScanVerdict & { mayRepeat?: boolean }) | null>(null);
  const [flash, setFlash] = useState<{ ok: boolean; at: number } | null>(null);
  const [finished, setFinished] = useState(false);
  /** The code whose lookup takes longer than `SHOW_LOOKUP_MS`; empty if there is none. */
  const [pendingCode, setPendingCode] = useState('');
  const beep = useScanBeep();
  const openings = useLatestOnlyGuard();
  const isLookingUp = useRef(false);
  const lastDetected = useRef({ code: '', at: -Infinity });
  /** The product that was added last, and what it was added to. */
  const lastAdded = useRef<{ code: string; product: CatalogProduct; destination?: string } | null>(null);
  /** The current props, because the page may have changed by the time a slow lookup finishes. */
  const latestOptions = useRef(options);
  useEffect(() => {
    latestOptions.current = options;
  });

  useEffect(() => {
    // The question whether this is another pack stays until it is answered.
    if (!banner || (banner.mayRepeat && !banner.ok)) return;
    const timer = setTimeout(() => setBanner(null), BANNER_MS);
    return () => clearTimeout(timer);
  }, [banner]);

  useEffect(() => {
    if (!finished) return;
    const timer = setTimeout(() => latestOptions.current.onClose(), CLOSE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [finished]);

  function showVerdict(verdict: ScanVerdict): void {
    if (!verdict.ok) beep.err();
    setFlash({ ok: verdict.ok, at: clock.now() });
    setBanner(verdict);
  }

  function addProduct(product: CatalogProduct, code: string, seenAt: number): void {
    const { destination, closesAfterOne, onScannedProduct } = latestOptions.current;
    const verdict = onScannedProduct(product);
    lastAdded.current = verdict ? null : { code, product, destination };
    if (verdict) return showVerdict(verdict);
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

  function addAgain(): void {
    const last = lastAdded.current;
    if (!last || last.destination !== latestOptions.current.destination) return setBanner(null);
    beep.ok();
    addProduct(last.product, last.code, clock.now());
  }

  /**
   * Asks whether this is another pack with the same code, because only the user can see that. A missed pack
   * would be given away, and one counted twice would be overcharged.
   */
  function askIfAnotherPack(): void {
    const { product } = lastAdded.current!;
    beep.err();
    setBanner({ ok: false, text: `${product.name} is counted once. Another pack?`, mayRepeat: true });
  }

  async function resolve(code: string, seenAt: number): Promise<void> {
    const isStillOpen = openings.startRequest();
    const { destination, products } = latestOptions.current;
    const lookupTimer = setTimeout(() => setPendingCode(code), SHOW_LOOKUP_MS);
    try {
      const product = await lookupBarcode(code, products);
      if (!isStillOpen()) return;
      // Another bill is open now. It is better to scan again than to charge the wrong customer.
      if (latestOptions.current.destination !== destination)
        showVerdict({ ok: false, text: `⚠️ Scan Error: ${code}` });
      else if (product) addProduct(product, code, seenAt);
      else showVerdict({ ok: false, text: `⚠️ Unknown Barcode: ${code}` });
    } catch {
      if (isStillOpen()) showVerdict({ ok: false, text: `⚠️ Scan Error: ${code}` });
    }
    clearTimeout(lookupTimer);
    setPendingCode('');
    isLookingUp.current = false;
  }

  /** Called each time the camera detects a code. */
  function onDetected(data: string): void {
    const code = data.trim();
    if (!code || finished) return;
    const { code: before, at } = lastDetected.current;
    lastDetected.current = { code, at: performance.now() };
    const hasReappeared = code === before && performance.now() - at >= REAPPEARED_MS;
    const isNew = gate.poll(code);
    if (isLookingUp.current) return;
    if (!isNew) return void (hasReappeared && code === lastAdded.current?.code && askIfAnotherPack());
    gate.take(code);
    isLookingUp.current = true;
    beep.ok();
    const now = clock.now();
    setFlash({ ok: true, at: now });
    void resolve(code, now);
  }

  return { count, recent, banner, flash, pendingCode, onDetected, addAgain };
}
