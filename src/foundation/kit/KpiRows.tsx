import { useWindowDimensions } from 'react-native';
import { type KpiItem, KpiStrip } from './KpiStrip';

/** Key figures that would be too small to read side by side on a phone: there they stand in two rows. */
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
