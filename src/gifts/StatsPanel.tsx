import { StyleSheet, View } from 'react-native';
import { FigureRow } from '../foundation/kit/FigureRow';
import { BarChart } from '../foundation/kit/BarChart';
import { Hint } from '../foundation/kit/Hint';
import { Panel } from '../foundation/kit/Panel';
import { formatIndianNumber } from '../foundation/texts/numbers';
import type { GiftStats } from './giftClient';
import { visitSourceLabel } from './giftTexts';

/** How many people have opened a gift page, and how they came to it. */
export function StatsPanel({ stats }: { stats: GiftStats }) {
  const week = stats.days.slice(-7);
  const figure = (label: string, value: number) => ({ label, value: formatIndianNumber(value) });
  return (
    <Panel title="Who Opened It">
      <View style={styles.figures}>
        <FigureRow
          items={[
            figure('Scans', stats.scans),
            figure('Opens', stats.opens),
            figure('People', stats.visitors),
            { label: 'Read', value: `${stats.readRate}%` },
          ]}
        />
        <FigureRow
          items={[
            figure('Thanks', stats.thanks),
            figure('Shares', stats.shares),
            figure('Website', stats.siteClicks),
            figure('Today', stats.opensToday),
          ]}
        />
        {week.length > 0 && (
          <View style={styles.week}>
            <Hint text="Opens and scans, day by day" />
            <BarChart
              data={week.map(({ opens, scans }) => opens + scans)}
              labels={week.map(({ day }) => day.slice(8))}
            />
          </View>
        )}
        {stats.sources.length > 0 && (
          <Hint
            text={stats.sources
              .map(({ source, count }) => `${visitSourceLabel(source)} ${formatIndianNumber(count)}`)
              .join(' · ')}
          />
        )}
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({
  figures: { gap: 12 },
  week: { gap: 6 },
});
