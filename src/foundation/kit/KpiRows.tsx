import { useWindowDimensions } from 'react-native';
import { type KpiItem, KpiStrip } from './KpiStrip';

/**
 * Key figures in one row on a wide screen. On a phone they would be too small side by side, so they take two
 * rows.
 */
export function KpiRows({ items }: { items: KpiItem[] }) {
  const { width } = useWindowDimensions();
  const half = Math.floor(items.length / 2);
  if (width >= 600) return <KpiStrip items={items} />;
  return (
    <>
      <KpiStrip items={items.slice(0, half)} />
      <KpiStrip items={items.slice(half)} />
    </>
  );
}
