import { useState } from 'react';
import { RefreshControl, ScrollView, StyleSheet, View } from 'react-native';
import { useFloatingButtonSpace } from '../../foundation/look/floatingButtonSpace';
import { centeredColumn } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Hint } from '../../foundation/kit/Hint';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { NoticeStrip } from '../../foundation/kit/NoticeStrip';
import { Panel } from '../../foundation/kit/Panel';
import { SheetButtons } from '../../foundation/kit/SheetButtons';
import { TabPills } from '../../foundation/kit/TabPills';
import { colors, FLOATING_BUTTON_SPACE, radius, SCREEN_X, SECTION_Y } from '../../foundation/look/tokens';
import { movedInRingOrder, ringingStaffIds, staffByRingOrder, withAlertMode } from './alertDraft';
import { RingPanel } from './RingPanel';
import { StaffAlertRow } from './StaffAlertRow';
import { useAlertSettings } from './useAlertSettings';

type Props = { active: boolean; onBack: () => void };

const EVENTS = [
  {
    key: 'new_order',
    text: 'New Order',
    hint: 'Website / WhatsApp order — Ring wale upar se ek-ek karke bajenge',
    modes: ['ring', 'quiet', 'off'],
  },
  {
    key: 'order_alert',
    text: 'Order Alerts',
    hint: 'Order accept nahi hua, late hai, COD confirm nahi hua',
    modes: ['quiet', 'off'],
  },
  {
    key: 'order_cancelled',
    text: 'Cancelled',
    hint: 'Customer ne order cancel kiya — packing roko',
    modes: ['quiet', 'off'],
  },
];

/** The settings for who is alerted about orders, in which way, and who rings first. */
export function OrderAlertsScreen({ active, onBack }: Props) {
  const [eventKey, setEventKey] = useState('new_order');
  const alerts = useAlertSettings(active);
  const floatingRoom = useFloatingButtonSpace();
  const { settings, draft, error, change } = alerts;
  const event = EVENTS.find(({ key }) => key === eventKey)!;
  const staff = settings ? staffByRingOrder(eventKey, settings, draft) : [];

  function body() {
    if (!settings)
      return (
        <LoadingOrFailedState retryLabel="Try Again" problem={error} onRetry={() => void alerts.reload()} />
      );
    const ringing = ringingStaffIds(draft);
    const modes = settings.events.find(({ key }) => key === eventKey)?.modes ?? event.modes;
    const canRing = settings.staff.some(({ id, has_token }) => has_token && ringing.includes(id));
    const isNew = eventKey === 'new_order';
    return (
      <ScrollView
        // With unsaved changes there is no refresh, because they would hide the fresh settings.
        refreshControl={
          <RefreshControl
            enabled={!alerts.isUnsaved}
            refreshing={alerts.refreshing}
            onRefresh={alerts.refresh}
          />
        }
        contentContainerStyle={styles.content}
      >
        <RingPanel ring={draft.ring} onChange={(ring) => change({ ...draft, ring })} />
        <TabPills tabs={EVENTS} value={eventKey} onChange={setEventKey} />
        <Hint text={event.hint} />
        {isNew && !canRing && (
          <View style={styles.warning}>
            <NoticeStrip
              text={
                ringing.length
                  ? 'Jo "Ring" par hain unme kisi ne app mein login nahi kiya — server salesman/staff ko ring karega.'
                  : 'Koi bhi "Ring" par nahi hai. Order miss na ho, isliye server salesman/staff ko ring karega.'
              }
            />
          </View>
        )}
        {staff.length ? (
          <Panel style={styles.staff}>
            {staff.map((person) => (
              <StaffAlertRow
                key={person.id}
                person={person}
                mode={draft.modes[person.id]?.[eventKey] ?? ''}
                modes={modes}
                turn={isNew ? { place: ringing.indexOf(person.id) + 1, of: ringing.length } : undefined}
                onMode={(mode) => change(withAlertMode(draft, person.id, eventKey, mode))}
                onMove={(by) => change(movedInRingOrder(draft, person.id, by))}
              />
            ))}
          </Panel>
        ) : (
          <EmptyState icon="users" text="Koi active staff nahi" />
        )}
        <Hint text="Ring = full screen alarm + Accept. Banner = sirf notification. Off = kuch nahi. Ye setting server par save hoti hai, purane app par bhi yahi chalega. Ringtone: owner panel → Settings → Ringtones." />
      </ScrollView>
    );
  }

  return (
    <View style={styles.page}>
      <MoneyHeader
        title="Order Alerts"
        subtitle="Kisko ring, kis order mein"
        onBack={() => alerts.leave(onBack)}
      />
      {body()}
      {alerts.isUnsaved && (
        <View style={[styles.bar, { paddingRight: floatingRoom }]}>
          <SheetButtons
            submitLabel="Save"
            cancelLabel="Undo"
            busy={alerts.saving}
            onCancel={alerts.undo}
            onSubmit={alerts.save}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  content: {
    ...centeredColumn(840),
    gap: SECTION_Y,
    padding: SCREEN_X,
    paddingBottom: FLOATING_BUTTON_SPACE + SCREEN_X,
  },
  warning: { borderRadius: radius.sm, overflow: 'hidden' },
  staff: { paddingVertical: 0 },
  bar: {
    paddingBottom: 12,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
});
