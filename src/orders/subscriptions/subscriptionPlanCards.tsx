import type { ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import { showInAppToast } from '../../foundation/alerts/alertStore';
import { showFailureAlert } from '../../foundation/alerts/showSaveErrorAlert';
import { PAD, panel } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { FigureRow } from '../../foundation/kit/FigureRow';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { rupees } from '../../foundation/texts/amounts';
import { openTelephone } from '../../foundation/links/outsideLinks';
import { joinWithDots } from '../../foundation/texts/text';
import { outcomeWithoutData } from '../../foundation/requests/outcome';
import { colors, SECTION_Y, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { haptics } from '../../platform/haptics';
import { deliveryDayText, findTodaysOrder, goodsLabel, searchPlans, type SubscriptionPlan } from './plans';
import { type DispatchOrder, setPlanStatus } from './subscriptionsClient';

/** The cards of the plans that match the search. A card stays busy until `onChanged` resolves. */
export function subscriptionPlanCards(
  plans: SubscriptionPlan[],
  /** Today's orders that have not been delivered yet. */
  orders: DispatchOrder[],
  search: string,
  onChanged: () => Promise<void>,
): ReactElement[] {
  const found = searchPlans(plans, search);
  if (found.length)
    return found.map((plan) => (
      <PlanCard key={plan.key} plan={plan} today={findTodaysOrder(plan, orders)} onChanged={onChanged} />
    ));
  const text = plans.length ? 'No plan matches your search.' : 'No subscription plans yet.';
  return [<EmptyState key="none" icon="repeat" text={text} />];
}

type Props = { plan: SubscriptionPlan; today?: DispatchOrder; onChanged: () => Promise<void> };

function PlanCard({ plan, today, onChanged }: Props) {
  const { running, start } = useNamedLock(`plan ${plan.key}`);
  const isActive = plan.status === 'active';

  const toggle = () =>
    void start(async () => {
      haptics.light();
      const ids = plan.items.map(({ id }) => id);
      const sent = await outcomeWithoutData(
        setPlanStatus(ids, isActive ? 'paused' : 'active'),
        'No proper answer came.',
      );
      // Shown as an alert, because the card may have been scrolled out of view.
      if (!sent.success) return showFailureAlert(sent, 'Could not update the plan.');
      const stays = isActive && today && `today’s #${today.id} still goes out`;
      showInAppToast('success', joinWithDots(`${isActive ? 'Paused' : 'Resumed'}: ${plan.customer}`, stays));
      await onChanged();
    });

  return (
    <View style={[panel, styles.card]}>
      <View style={[styles.body, !isActive && styles.paused]}>
        <View style={styles.head}>
          <TitleAndSubtitle title={plan.customer} sub={`${plan.schedule} · ${plan.slot}`} strong />
          <Text style={[styles.status, isActive && styles.active]}>{isActive ? 'Active' : 'Paused'}</Text>
        </View>
        {plan.items.map((row) => (
          <View key={row.id} style={styles.item}>
            <Text style={styles.goods}>{goodsLabel(row)}</Text>
            <Text style={styles.price}>{rupees(row.price)}</Text>
          </View>
        ))}
        <View style={styles.facts}>
          <FigureRow
            items={[
              { label: 'Next Delivery', value: isActive ? deliveryDayText(plan.next) : 'Paused' },
              { label: 'Payment', value: plan.pay },
              { label: 'Per Delivery', value: rupees(plan.total) },
            ]}
          />
        </View>
      </View>
      {!isActive && today && (
        <Text style={styles.today}>
          Today’s #{today.id} still goes out: {today.items_summary}. If it is not wanted any more, cancel it
          under Orders.
        </Text>
      )}
      <View style={styles.buttons}>
        {!!plan.mobile && (
          <SoftButton
            icon="phone"
            text="Call"
            label={`Call ${plan.customer}`}
            color={colors.success}
            background={colors.successSoft}
            onPress={() => void openTelephone(plan.mobile)}
          />
        )}
        <SoftButton
          icon={isActive ? 'pause' : 'play'}
          text={isActive ? 'Pause' : 'Resume'}
          label={`${isActive ? 'Pause' : 'Resume'} ${plan.customer}, ${plan.schedule}`}
          color={isActive ? colors.textSecondary : colors.primary}
          background={isActive ? colors.surfaceMuted : colors.primarySoft}
          busy={running}
          onPress={toggle}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12, marginTop: SECTION_Y, padding: PAD },
  body: { gap: 10 },
  paused: { opacity: 0.6 },
  head: { flexDirection: 'row', gap: 12 },
  status: { ...type.tag, lineHeight: 20, color: colors.textMuted },
  active: { color: colors.success },
  item: { flexDirection: 'row', gap: 12 },
  goods: { flex: 1, ...type.textSmall, color: colors.text },
  price: { ...type.figure, lineHeight: 19, color: colors.text },
  facts: { paddingTop: 10, borderTopWidth: 1, borderTopColor: colors.borderLight },
  today: { ...type.labelStrong, color: colors.warningInk },
  // On the left, where the floating button does not cover them.
  buttons: { flexDirection: 'row', gap: 8 },
});
