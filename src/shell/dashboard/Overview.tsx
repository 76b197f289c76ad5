import { Children, type ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { formatIndianNumber } from '../../foundation/texts/numbers';
import type { PermissionMap } from '../../foundation/session/permissions';
import { clockLabel, readServerTime } from '../../foundation/texts/time';
import { colors, radius, spacing, type } from '../../foundation/look/tokens';
import { usePendingOrders } from '../../orders/pendingOrders';
import type { Navigate } from '../../pages/pages';
import { AdSpendCard } from './AdSpendCard';
import { ChannelCard } from './ChannelCard';
import type { DashboardData, DashboardStats } from './dashboard';
import { CardLine, FigureCard } from './FigureCard';
import { HomePanel } from './HomePanel';
import { HomeRow } from './HomeRow';
import { salesComparison } from './homeRules';
import { QuickActions } from './QuickActions';
import { SplitBar } from './SplitBar';
import { TrendPanel } from './TrendPanel';
import type { DashboardPage } from './useDashboardPage';

type Props = {
  figures: DashboardData;
  trend: DashboardPage['trend'];
  onNavigate: Navigate;
  permissions: PermissionMap;
  role: string | undefined;
};

const MAX_ROWS = 5;

/** The day's figures. A tap on one of them opens its page. */
export function Overview({ figures, trend, onNavigate, permissions, role }: Props) {
  const { stats, fetchedAt } = figures;
  const pending = usePendingOrders(({ count }) => count);
  // Ignore the ad totals until at least one platform has reported.
  const ads = figures.ads?.metaAt || figures.ads?.googleAt ? figures.ads : null;
  const { cashBank, receivable, payable, purchasesToday, lowStockItems, recentBills } = stats;
  return (
    <>
      <View style={styles.row}>
        <SalesCard stats={stats} onPress={() => onNavigate('bills')} />
        <FigureCard
          label="Purchases"
          icon="shopping-cart"
          tone={colors.upiPurple}
          value={rupees(purchasesToday.total)}
          big
          onPress={() => onNavigate('purchases')}
        >
          <CardLine>
            {purchasesToday.count} bills · Exp {rupees(stats.expensesToday)}
          </CardLine>
        </FigureCard>
      </View>
      <View style={styles.row}>
        <FigureCard
          label="Cash & Bank"
          icon="briefcase"
          tone={colors.success}
          value={rupees(cashBank.totalLiquid)}
          onPress={() => onNavigate('cash_bank')}
        >
          <CardLine>Cash {rupees(cashBank.cashInHand)}</CardLine>
          <CardLine>Bank {rupees(cashBank.totalBankBalance)}</CardLine>
        </FigureCard>
        <AdSpendCard ads={ads} fetchedAt={fetchedAt} onPress={() => onNavigate('ads')} />
      </View>
      <View style={styles.row}>
        <FigureCard
          label={`To Collect (${receivable.partiesCount})`}
          icon="arrow-down-left"
          tone={colors.danger}
          value={rupees(receivable.total)}
          valueColor={colors.danger}
          onPress={() => onNavigate('party')}
        >
          <CardLine>Customer Udhaar Dues</CardLine>
        </FigureCard>
        <FigureCard
          label={`To Pay (${payable.suppliersCount})`}
          icon="arrow-up-right"
          tone={colors.warning}
          value={rupees(payable.total)}
          valueColor={colors.warning}
          onPress={() => onNavigate('party')}
        >
          <CardLine>Supplier Payables</CardLine>
        </FigureCard>
      </View>

      <QuickActions onNavigate={onNavigate} permissions={permissions} role={role} />
      <TrendPanel shown={trend} />

      <SideBySideOnTablets>
        <HomePanel title="Today's Payment Mix">
          <SplitBar
            parts={[
              { label: 'Cash', value: stats.todayCash, color: colors.success },
              { label: 'UPI / Bank', value: stats.todayUpi, color: colors.upiPurple },
              { label: 'Credit', value: stats.todayUdhar, color: colors.danger },
            ]}
          />
        </HomePanel>

        <HomePanel title="Live Channel Activity">
          <View style={styles.row}>
            <ChannelCard
              title="Store POS"
              line={`${stats.billsTodayCount} bills today`}
              icon="shopping-bag"
              tone={colors.primary}
              onPress={() => onNavigate('pos')}
            />
            <ChannelCard
              title="Web Orders"
              line={`${stats.ordersToday.count} orders${pending ? ` (${pending} pending)` : ''}`}
              icon="globe"
              tone={colors.warning}
              onPress={() => onNavigate('orders')}
            />
          </View>
          <View style={styles.row}>
            <ChannelCard
              title="WhatsApp"
              line={`${stats.unread_whatsapp} unread chats`}
              icon="message-circle"
              tone={colors.success}
              onPress={() => onNavigate('whatsapp')}
            />
            <ChannelCard
              title="Analytics"
              line={ads ? `${formatIndianNumber(ads.totalClicks)} clicks` : 'View Funnel'}
              icon="bar-chart-2"
              tone={colors.upiPurple}
              onPress={() => onNavigate('analytics')}
            />
          </View>
        </HomePanel>
      </SideBySideOnTablets>

      <SideBySideOnTablets>
        {lowStockItems.length > 0 && (
          <HomePanel
            title={`Low Stock Items (${lowStockItems.length})`}
            badge="Needs Attention"
            badgeTone={colors.warning}
            link={{ label: 'Godowns', onPress: () => onNavigate('godowns') }}
          >
            <View>
              {lowStockItems.slice(0, MAX_ROWS).map((item, position, { length }) => (
                <HomeRow
                  key={`${item.product_name} ${item.quality_name}`}
                  title={item.product_name}
                  sub={item.quality_name}
                  right={`${item.stock_kg.toFixed(1)} kg left`}
                  tone={colors.danger}
                  isLast={position === length - 1}
                  onPress={() => onNavigate('godowns')}
                />
              ))}
            </View>
          </HomePanel>
        )}

        {recentBills.length > 0 && (
          <HomePanel title="Recent Bills" link={{ label: 'All Bills', onPress: () => onNavigate('bills') }}>
            <View>
              {recentBills.slice(0, MAX_ROWS).map((bill, position, { length }) => {
                const time = readServerTime(bill.created_at);
                return (
                  <HomeRow
                    key={bill.bill_no}
                    title={bill.customer_name || 'Counter Customer'}
                    sub={time ? `${bill.bill_no} · ${clockLabel(time)}` : bill.bill_no}
                    right={rupees(bill.total_amount)}
                    isLast={position === length - 1}
                    onPress={() => onNavigate('bills')}
                  />
                );
              })}
            </View>
          </HomePanel>
        )}
      </SideBySideOnTablets>

      <Text style={styles.closing}>
        {stats.monthBillsCount} bills · {rupees(stats.monthSales)} month-to-date · {stats.customersCount}{' '}
        active parties
      </Text>
    </>
  );
}

const WIDE = 720;

/** Places panels side by side on a tablet, and one below the other on a phone. */
function SideBySideOnTablets({ children }: { children: ReactNode }) {
  const isWide = useWindowDimensions().width >= WIDE;
  return (
    <View style={[styles.panels, isWide && styles.wide]}>
      {Children.map(children, (child) => child && <View style={isWide && styles.half}>{child}</View>)}
    </View>
  );
}

function SalesCard({ stats, onPress }: { stats: DashboardStats; onPress: () => void }) {
  const comparison = salesComparison(stats.todaySales, stats.yesterdaySales);
  return (
    <FigureCard
      label="Sales Today"
      icon="trending-up"
      tone={colors.primary}
      value={rupees(stats.todaySales)}
      big
      onPress={onPress}
    >
      {comparison && (
        <Text
          style={[
            styles.comparison,
            comparison.up
              ? { color: colors.successStrong, backgroundColor: colors.successSoft }
              : { color: colors.danger, backgroundColor: colors.dangerSoft },
          ]}
        >
          {comparison.text}
        </Text>
      )}
      <CardLine>{stats.billsTodayCount} bills</CardLine>
    </FigureCard>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 },
  panels: { gap: spacing.md },
  wide: { flexDirection: 'row' },
  half: { flex: 1 },
  comparison: {
    alignSelf: 'flex-start',
    paddingHorizontal: 7,
    paddingVertical: 3,
    borderRadius: radius.xs,
    overflow: 'hidden',
    ...type.badge,
  },
  closing: { paddingVertical: spacing.sm, textAlign: 'center', ...type.label, color: colors.textMuted },
});
