import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LoadingOrFailedState } from '../foundation/kit/LoadState';
import { MoneyHeader } from '../foundation/kit/MoneyHeader';
import { OutdatedStrip } from '../foundation/kit/OutdatedStrip';
import { RefreshButton } from '../foundation/kit/RefreshButton';
import { checkPermission, isBoss } from '../foundation/session/permissions';
import { useUser } from '../foundation/session/useUser';
import { colors } from '../foundation/look/tokens';
import { useLiveData } from '../foundation/data/useLiveData';
import { startPolling } from '../foundation/data/usePolling';
import { onFactoryBatchAlert, onIncomingFactoryBatch } from '../ringing/notificationEvents';
import type { Navigate } from '../pages/pages';
import { UserAvatarBtn } from '../pages/UserAvatarBtn';
import { speakFloorReminders } from './alerts/reminders';
import { loadFactoryBatches } from './batch/batches';
import { isBatchWaiting } from '../foundation/records/batchStatus';
import { onRingingBatchAccepted } from './batch/batchLock';
import type { FactoryBatch } from '../foundation/records/factoryBatch';
import { FactorySheets, type OpenFactorySheet } from './FactorySheets';
import { bossMenu } from './floor/bossMenu';
import { FloorList } from './floor/FloorList';
import { createBatchActions } from './floor/batchActions';
import { FloorTools } from './floor/FloorTools';
import { PlanningSheets } from './plan/PlanningSheets';

type Props = {
  /** Whether this page is in front. */
  active: boolean;
  onNavigate: Navigate;
};

const POLL_MS = 15_000;
const NONE: FactoryBatch[] = [];

/** The factory's worklist: every batch with its remaining time and a button for its next step. */
export function ManufacturingScreen({ active, onNavigate }: Props) {
  const user = useUser();
  const boss = isBoss(user?.role);
  const mayPlan = !!user && checkPermission(user.permissions, user.role, 'make_batch');
  const live = useLiveData(loadFactoryBatches, POLL_MS, active);
  const { data, error, refreshing, reload, refresh, change } = live;
  const batches = data ?? NONE;
  const steps = createBatchActions({ change, reload });
  const [opened, setOpened] = useState<OpenFactorySheet | null>(null);

  const reloadList = useEffectEvent(() => void reload());
  useEffect(() => {
    const events = [onIncomingFactoryBatch, onFactoryBatchAlert, onRingingBatchAccepted];
    const unsubscribers = events.map((one) => one.add(() => reloadList()));
    // Closes every sheet of a batch that was stopped. If the batch was only changed, closes just its details,
    // because their buttons would book the old quantity.
    const unsubscribeClosing = onFactoryBatchAlert.add(({ batch_id, alert }) =>
      setOpened((now) => {
        const isAbout = now && 'batch' in now && now.batch.id === batch_id;
        return isAbout && (alert === 'stop' || now.sheet === 'detail') ? null : now;
      }),
    );
    return () => [...unsubscribers, unsubscribeClosing].forEach((end) => end());
  }, []);

  useEffect(
    () => (active && data ? startPolling(() => speakFloorReminders(data), POLL_MS) : undefined),
    [active, data],
  );

  function takeStep(batch: FactoryBatch): void {
    if (isBatchWaiting(batch.status)) void steps.accept(batch);
    else if (batch.status === 'accepted') setOpened({ sheet: 'start', batch });
    else steps.askIfDone(batch, boss, () => setOpened({ sheet: 'weigh in', batch }));
  }

  // React Compiler keeps these functions between renders if they are defined here. Written inline below, they would be
  // new after every reload.
  const openDetail = (batch: FactoryBatch): void => setOpened({ sheet: 'detail', batch });
  const openMenu = (batch: FactoryBatch): void =>
    bossMenu(batch, { reload, onEdit: () => setOpened({ sheet: 'edit', batch }) });

  return (
    <View style={styles.page}>
      <MoneyHeader title="Factory">
        <RefreshButton label="Refresh batches" busy={refreshing} onPress={refresh} />
        <UserAvatarBtn size={30} onNavigate={onNavigate} />
      </MoneyHeader>
      <FloorTools mayPlan={mayPlan} onOpen={(sheet) => setOpened({ sheet })} />
      {!!data && !!error && <OutdatedStrip error={error} onRetry={refresh} />}
      {data ? (
        <FloorList
          batches={batches}
          refreshing={refreshing}
          onRefresh={refresh}
          onOpen={openDetail}
          onStep={takeStep}
          onMenu={boss ? openMenu : undefined}
          onAcceptAll={() => void steps.acceptAll(batches)}
        />
      ) : (
        <LoadingOrFailedState problem={error} onRetry={refresh} />
      )}
      <FactorySheets
        opened={opened}
        onOpen={setOpened}
        batches={batches}
        steps={steps}
        isBoss={boss}
        reload={reload}
      />
      <PlanningSheets opened={opened} onOpen={setOpened} reload={reload} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
});
