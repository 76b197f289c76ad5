import { StyleSheet, View } from 'react-native';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { PageList } from '../../foundation/kit/PageList';
import { RefreshButton } from '../../foundation/kit/RefreshButton';
import { TabPills } from '../../foundation/kit/TabPills';
import { colors, SECTION_Y } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { REPORT_RANGES } from '../reports/reportRanges';
import { useReport } from '../reports/useReport';
import { salesReports } from './analyticsClient';
import { SalesPanels } from './SalesPanels';

type Props = { active: boolean; onBack: () => void };

/** The sales report for a range of days, at the counter and on the web store. */
export function AnalyticsScreen({ active, onBack }: Props) {
  const { report, subtitle, range, setRange, ...page } = useReport({
    active,
    first: 'today',
    about: 'Real-time omnichannel sales & funnel',
    read: salesReports.fetchReport,
    fallbackError: 'Failed to load analytics.',
    retriesOnReconnect: false,
  });
  return (
    <View style={styles.page}>
      <MoneyHeader title="Analytics & Tracking" subtitle={subtitle} onBack={onBack}>
        <RefreshButton
          busy={page.refreshing}
          onPress={() => {
            haptics.medium();
            page.refresh();
          }}
          size={38}
        />
      </MoneyHeader>
      <PageList
        {...page.listProps}
        loading="Fetching analytics..."
        head={
          <View style={styles.head}>
            <TabPills tabs={[...REPORT_RANGES]} value={range} onChange={setRange} />
          </View>
        }
        items={report && [<SalesPanels key="report" report={report} />]}
        isPreviousData={page.showsPreviousData}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { marginBottom: SECTION_Y },
});
