import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { KpiStrip } from '../../foundation/kit/KpiStrip';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { PageList } from '../../foundation/kit/PageList';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { TabPills } from '../../foundation/kit/TabPills';
import { colors, SECTION_Y } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { nextDeliveryRows } from './nextDeliveryRows';
import { subscriptionPlanCards } from './subscriptionPlanCards';
import { deliveriesByCustomer, groupIntoPlans, unfinishedOrders, unpackedOrders } from './plans';
import { fetchDispatch, fetchSubscriptionRows } from './subscriptionsClient';
import { todayDeliveryRows } from './todayDeliveryRows';

type Props = { active: boolean; onBack: () => void; onNavigate: (page: 'orders') => void };

type Tab = 'today' | 'tomorrow' | 'plans';

async function readAll() {
  const [dispatch, rows] = await Promise.all([fetchDispatch(), fetchSubscriptionRows()]);
  return {
    day: dispatch.data,
    plans: groupIntoPlans(rows.data),
    isCopy: dispatch.fromCache || rows.fromCache,
  };
}

/** Repeat deliveries: today's orders, what to prepare for the next day, and the customers' plans. */
export function SubscriptionsScreen({ active, onBack, onNavigate }: Props) {
  const [tab, setTab] = useState<Tab>('today');
  const [search, setSearch] = useState('');
  const { data, error, refreshing, refresh, reload, retry } = usePageData({
    active,
    read: readAll,
    fallbackError: 'Could not load subscriptions.',
  });

  const open = unfinishedOrders(data?.day.orders ?? []).length;
  const due = deliveriesByCustomer(data?.day.due_next ?? []).length;
  const plans = data?.plans ?? [];

  function content() {
    if (!data) return undefined;
    if (tab === 'today') return todayDeliveryRows(data.day.orders, () => onNavigate('orders'));
    if (tab === 'tomorrow') return nextDeliveryRows(data.day);
    return subscriptionPlanCards(plans, unfinishedOrders(data.day.orders), search, reload);
  }

  return (
    <View style={styles.page}>
      <MoneyHeader
        title="Subscriptions"
        subtitle={data?.isCopy ? 'Offline — showing saved copy' : 'Repeat deliveries & dispatch'}
        onBack={onBack}
      />
      <PageList
        problem={error}
        head={
          <View style={styles.head}>
            <KpiStrip
              items={[
                {
                  label: 'Active Plans',
                  value: data ? String(plans.filter(({ status }) => status === 'active').length) : '–',
                },
                {
                  label: 'Today',
                  value: data ? String(open) : '–',
                  tone: unpackedOrders(data?.day.orders ?? []).length ? colors.warning : undefined,
                },
                { label: 'Tomorrow', value: data ? String(due) : '–' },
              ]}
            />
            <TabPills
              tabs={[
                { key: 'today', text: 'Today', count: open },
                { key: 'tomorrow', text: 'Tomorrow', count: due },
                { key: 'plans', text: 'Plans', count: plans.length },
              ]}
              value={tab}
              onChange={setTab}
            />
            {!!data && tab === 'plans' && (
              <SearchInput
                value={search}
                onChange={setSearch}
                placeholder="Search customer, mobile or product"
              />
            )}
          </View>
        }
        items={content()}
        refreshing={refreshing}
        onRefresh={refresh}
        onRetry={retry}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: SECTION_Y },
});
