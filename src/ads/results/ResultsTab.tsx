/*
 * Joins two sources on one scrolling page: the state of the pilot, which the parent loads and
 * passes in, and a snapshot for the chosen period, which is read here. The pills set `period`,
 * which is the parameter of the read, so a new choice leads to a new snapshot. The month panels in
 * the head do not depend on the period. Alerts and the two lists of ads come from the snapshot and
 * are replaced by a placeholder while it is awaited.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { PageList } from '../../foundation/kit/PageList';
import { Panel } from '../../foundation/kit/Panel';
import { TabPills } from '../../foundation/kit/TabPills';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { colors, SECTION_Y } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import type { AdsPilotState } from '../adsRecords';
import type { AdsSnapshot } from '../campaigns/liveAds';
import { FadeIn } from '../kit/FadeIn';
import { Skeleton } from '../kit/Skeleton';
import { AD_PERIODS } from '../periods';
import { type AdsRange, getSnapshot } from '../pilotClient';
import { LeaderPanel } from './LeaderPanel';
import { MonthPanels } from './MonthPanels';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Props = {
  /** Whether the page is visible. */
  active: boolean;
  /** Null until it has loaded. */
  pilot: AdsPilotState | null;
  /**
   * Reloads `pilot`, which belongs to the parent and is not covered by this page's own refresh.
   */
  onRefreshPilot: () => Promise<void>;
};

const OFFERED = AD_PERIODS.filter(({ key }) => key !== 'today');
const MAX_ALERTS = 6;

/** Shows what the ads have cost and brought, and which are the best and the worst. */
export function ResultsTab({ active, pilot, onRefreshPilot }: Props) {
  const [period, setPeriod] = useState<AdsRange>('this_month');
  const page = usePageData({
    active,
    params: period,
    read: getSnapshot,
    fallbackError: 'Could not load.',
  });

  const { data, isPreviousData } = page;
  // Stays empty as long as there is no data. The alerts are spread in so that having none adds no
  // blank item. Each panel needs a key, because the wrapper below reuses it.
  const panels = data && [
    ...(data.alerts.length ? [<Alerts key="alerts" alerts={data.alerts} />] : []),
    <LeaderPanel
      key="winners"
      title="Sabse Achhi Ads"
      sub="Kam paise mein zyada result"
      rows={data.winners}
      color={colors.success}
    />,
    <LeaderPanel
      key="wasters"
      title="Paisa Bigaad Rahi Hain"
      sub="Kharcha hua, result nahi — Campaigns tab se band kar sakte ho"
      rows={data.wasters}
      color={colors.danger}
    />,
  ];
  const items = panels?.map((panel) => (
    <FadeIn key={panel.key} delay={120} style={styles.panel}>
      {panel}
    </FadeIn>
  ));

  // Data of the previously chosen period is hidden, since its figures would stand under the wrong
  // pill. The placeholder then takes its place, unless the read has failed: in that case `items`
  // is undefined and no placeholder suggests that something is still coming.
  return (
    <PageList
      {...page.listProps}
      head={
        <View style={styles.head}>
          <MonthPanels pilot={pilot} />
          <TabPills tabs={OFFERED} value={period} onChange={setPeriod} />
        </View>
      }
      items={
        (!isPreviousData && items) || (page.error ? undefined : [<Skeleton key="waiting" height={160} />])
      }
      onRefresh={() => {
        // The two reloads run side by side, and neither waits for the other.
        void onRefreshPilot();
        page.refresh();
      }}
    />
  );
}

const SEVERITIES: Record<string, [icon: FeatherName, color: string]> = lookupTable({
  critical: ['x-circle', colors.danger],
  warning: ['alert-triangle', colors.warning],
});

const Alerts = ({ alerts }: Pick<AdsSnapshot, 'alerts'>) => (
  <Panel title="Dhyan Dein">
    {alerts.slice(0, MAX_ALERTS).map(({ severity, title, text }, nth) => {
      // A severity that is not in the table still gets a row, with a neutral icon and colour.
      const [icon, color] = SEVERITIES[severity] ?? ['info', colors.textMuted];
      return (
        // Alerts have no id, and two can be identical, so the index is the key.
        // oxlint-disable-next-line react/no-array-index-key
        <View key={nth} style={styles.alert}>
          <Icon name={icon} size={17} color={color} />
          <TitleAndSubtitle title={title} sub={text} />
        </View>
      );
    })}
  </Panel>
);

const styles = StyleSheet.create({
  head: { gap: SECTION_Y, marginBottom: SECTION_Y },
  panel: { marginBottom: SECTION_Y },
  alert: { flexDirection: 'row', gap: 10, paddingVertical: 6 },
});
