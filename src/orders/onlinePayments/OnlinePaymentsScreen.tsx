import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { previousDataStyle } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { KpiStrip } from '../../foundation/kit/KpiStrip';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { PageList } from '../../foundation/kit/PageList';
import { TabPills } from '../../foundation/kit/TabPills';
import { rupees } from '../../foundation/texts/amounts';
import type { CachedResult } from '../../foundation/offline/cache';
import { colors, SECTION_Y } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { orderEditRows } from './orderEditRows';
import {
  DAY_RANGES,
  type DayRange,
  fetchOnlinePayments,
  type OnlinePaymentsReport,
  type RefundRequest,
  withRefundChange,
} from './onlinePaymentsClient';
import { onlinePaymentRows } from './onlinePaymentRows';
import { RefundCard, type SettlementKind } from './RefundCard';
import { canSettleByHand, isRefundWaiting } from './refundRules';
import { SettleSheet } from './SettleSheet';
import type { OnRefundStepEnd } from './useRefundSteps';

type Props = { active: boolean; onBack: () => void };

type Tab = 'refunds' | 'payments' | 'edits';

const RANGES = DAY_RANGES.map((days) => ({ key: days, text: `${days} Days` }));

/** Online payments, their refunds, and orders that were changed. */
export function OnlinePaymentsScreen({ active, onBack }: Props) {
  const [tab, setTab] = useState<Tab>('refunds');
  const [days, setDays] = useState<DayRange>(30);
  const [settling, setSettling] = useState<{ id: RefundRequest['id']; as: SettlementKind } | null>(null);
  const page = usePageData<CachedResult<OnlinePaymentsReport>, DayRange>({
    active,
    params: days,
    read: fetchOnlinePayments,
    fallbackError: 'Could not load online payments.',
  });
  const { error, reload, retry } = page;
  // After an error, do not show the previous period's amounts under the newly chosen one.
  const report = page.isPreviousData && error ? undefined : page.data?.data;
  const isFormer = page.isPreviousData && !!report;
  const refunds = report?.refunds ?? [];
  // The sheet also closes when a colleague has settled the refund.
  const openRefund =
    settling && refunds.find((refund) => refund.id === settling.id && canSettleByHand(refund));

  const endStep: OnRefundStepEnd = (id, known) => {
    page.change((shown) => ({ ...shown, data: withRefundChange(id, known)(shown.data) }));
    return reload();
  };

  function content() {
    if (!report) return undefined;
    if (tab === 'payments') return onlinePaymentRows(report.payments);
    if (tab === 'edits') return orderEditRows(report.edits);
    if (!refunds.length)
      return [<EmptyState key="none" icon="rotate-ccw" text="No refund requests in this period." />];
    return refunds.map((refund) => (
      <RefundCard
        key={refund.id}
        refund={refund}
        canRefund={report.can_refund}
        onEnded={endStep}
        onSettle={({ id }, as) => setSettling({ id, as })}
        onReload={page.refresh}
      />
    ));
  }

  const {
    received = 0,
    refund_pending_amount: waiting = 0,
    refund_requests = 0,
    refunded = 0,
  } = report?.kpis ?? {};
  const amountText = (amount: number): string => (report ? rupees(amount) : '–');
  return (
    <View style={styles.page}>
      <MoneyHeader
        title="Online Payments"
        subtitle={
          report && page.data?.fromCache ? 'Offline — showing saved copy' : 'Payments, refunds & order edits'
        }
        onBack={onBack}
      />
      <PageList
        problem={error}
        head={
          <View style={styles.head}>
            <TabPills tabs={RANGES} value={days} onChange={setDays} />
            <View style={isFormer && previousDataStyle}>
              <KpiStrip
                items={[
                  { label: 'Received Online', value: amountText(received) },
                  {
                    label: 'Refunds Waiting',
                    value: amountText(waiting),
                    tone: refund_requests > 0 ? colors.warning : undefined,
                  },
                  { label: 'Refunded', value: amountText(refunded) },
                ]}
              />
            </View>
            <TabPills
              tabs={[
                { key: 'refunds', text: 'Refunds', count: refunds.filter(isRefundWaiting).length },
                { key: 'payments', text: 'Payments', count: report?.payments.length },
                { key: 'edits', text: 'Edits', count: report?.edits.length },
              ]}
              value={tab}
              onChange={setTab}
            />
          </View>
        }
        items={content()}
        isPreviousData={isFormer}
        refreshing={page.refreshing}
        onRefresh={page.refresh}
        onRetry={retry}
      />
      {settling && openRefund && (
        <SettleSheet
          key={`${openRefund.id} ${settling.as}`}
          refund={openRefund}
          as={settling.as}
          onEnded={endStep}
          onClose={() => setSettling(null)}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: SECTION_Y },
});
