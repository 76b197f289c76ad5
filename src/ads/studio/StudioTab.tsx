import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { Icon } from '../../foundation/kit/Icon';
import { FailedState } from '../../foundation/kit/LoadState';
import { InvertedList } from '../../foundation/kit/InvertedList';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import type { AdsPilotState } from '../adsRecords';
import { Skeleton } from '../kit/Skeleton';
import { getLibrary } from '../pilotClient';
import { PlanSheet } from '../plan/PlanSheet';
import { Chips } from './Chips';
import { Composer } from './Composer';
import { LibrarySheet } from './LibrarySheet';
import { StepTrace } from './StepTrace';
import { createStudio, shownMessages } from './studio';
import { AiBubble, type MessageContext, StudioMessage } from './StudioMessage';
import type { AdsLibrary, AdsMessage } from './studioRecords';
import { ThreadsDialog, threadTitle } from './ThreadsDialog';

type Props = {
  /** Whether the tab is visible. While it is hidden, it opens no sheets. */
  active: boolean;
  /** Null until it has loaded. */
  pilot: AdsPilotState | null;
  /** Called after a change to the ads. Resolves when `pilot` has been reloaded. */
  onPilotChanged: () => Promise<void>;
};

const GREETING =
  'Namaste! Bataiye kya bechna hai — main aapki reels aur products se poora campaign banaunga. Paisa sirf Publish pe lagega.';
const STARTERS = [
  'Diwali gift box ki ads banao',
  'Sugar free mithai ki ads, Google pe bhi',
  'Meri best reels se sales ads',
  'Is mahine kharcha aur result?',
];

const keyOf = ({ id }: AdsMessage): string => String(id);

/** The chat with the ads AI, which plans campaigns. */
export function StudioTab({ active, pilot, onPilotChanged }: Props) {
  const [studio] = useState(createStudio);
  // Leaves out what changes during typing, so that only the composer renders again.
  const state = useStore(
    studio.store,
    useShallow(({ text: _text, picks: _picks, ...others }) => others),
  );
  const { threadId, threads, opening, problem, answering, thoughts, sheet } = state;
  const { plans } = useStore(studio.plans.store);
  const first = usePageData({
    active: active && !threadId,
    read: studio.openFirst,
    fallbackError: 'Could not load.',
  });
  /** The library is long and seldom changes, so it is only loaded once. */
  const known = useRef<AdsLibrary>(undefined);
  const library = usePageData({
    active: active && sheet === 'library',
    read: async () => {
      if (!known.current) known.current = await getLibrary();
      return known.current;
    },
    fallbackError: 'Could not load.',
  });

  const notifyPilotChanged = useEffectEvent(onPilotChanged);
  useEffect(() => studio.start(() => void notifyPilotChanged()), [studio]);

  const isBusy = !!answering?.isGoingOn;
  const messages = shownMessages(state);
  const context: MessageContext = {
    pilot,
    plans,
    thoughts,
    suggesting: isBusy ? 0 : (messages.findLast(({ isOwners }) => !isOwners)?.id ?? 0),
  };
  const draw = (message: AdsMessage) => (
    <StudioMessage
      key={message.id}
      message={message}
      context={context}
      studio={studio}
      onPilotChanged={onPilotChanged}
    />
  );
  const trace = answering?.threadId === threadId && (isBusy || answering.steps.length > 0) && (
    <View style={styles.trace}>
      <StepTrace steps={answering.steps} isGoingOn={isBusy} />
    </View>
  );
  const planId = typeof sheet === 'object' ? sheet?.planId : undefined;
  const close = (): void => studio.show(null);

  return (
    <View style={styles.page}>
      <View style={styles.bar}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Chats"
          onPress={() => studio.show('threads')}
          style={({ pressed }) => [styles.thread, pressed && { opacity: 0.6 }]}
        >
          <Icon name="message-circle" size={16} color={colors.textSecondary} />
          <Text numberOfLines={1} style={styles.title}>
            {threadTitle(threads.find(({ id }) => id === threadId))}
          </Text>
          <Icon name="chevron-down" size={16} color={colors.textMuted} />
        </Pressable>
        <SoftButton icon="plus" text="New Chat" disabled={isBusy} onPress={() => void studio.startThread()} />
      </View>
      {opening !== null && !(opening === 0 && first.error) ? (
        <View style={styles.waiting}>
          <Skeleton height={54} width="70%" />
          <Skeleton height={140} />
        </View>
      ) : !threadId ? (
        <FailedState
          message={problem || first.error}
          onRetry={() => {
            void first.reload();
            if (!pilot) void onPilotChanged();
          }}
        />
      ) : (
        <InvertedList
          key={threadId}
          rows={messages}
          keyOf={keyOf}
          isOwn={({ id }) => id < 0}
          renderRow={draw}
          extraData={context}
          foot={
            messages.length ? (
              trace
            ) : (
              <View style={styles.greeting}>
                <AiBubble text={GREETING} />
                {!isBusy && <Chips options={STARTERS} onPick={(text) => void studio.send(text)} />}
              </View>
            )
          }
          color={colors.bg}
          partStyle={styles.part}
        />
      )}
      <Composer studio={studio} library={library.data} />
      {active && sheet === 'threads' && (
        <ThreadsDialog
          threads={threads}
          threadId={threadId}
          onOpen={(id) => void studio.openThread(id)}
          onClose={close}
        />
      )}
      {active && sheet === 'library' && (
        <LibrarySheet
          library={library}
          picks={studio.store.getState().picks}
          onUse={studio.pick}
          onClose={close}
        />
      )}
      {active && planId && plans[planId] && (
        <PlanSheet
          key={planId}
          plan={plans[planId]}
          plans={studio.plans}
          monthly={pilot?.config.monthly}
          onClose={close}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.surface,
  },
  thread: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 40 },
  title: { flexShrink: 1, ...type.name, color: colors.text },
  waiting: { flex: 1, gap: 12, padding: SCREEN_X },
  part: { paddingHorizontal: SCREEN_X },
  trace: { maxWidth: 560, paddingBottom: 14 },
  greeting: { maxWidth: 560, gap: 12, paddingVertical: 14 },
});
