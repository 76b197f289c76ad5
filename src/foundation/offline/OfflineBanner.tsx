import { useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../kit/Icon';
import { Text } from '../kit/Text';
import { colors, SCREEN_X, spacing, type } from '../look/tokens';
import { useInsets } from '../look/useInsets';
import { SyncSheet } from './SyncSheet';
import { syncEverything, syncStatus } from './sync';
import { useOffline } from './useOffline';

const LOOKS = {
  offline: {
    icon: 'wifi-off',
    background: colors.warningGround,
    color: colors.warningInk,
    line: colors.warningLineStrong,
  },
  syncing: {
    icon: 'upload-cloud',
    background: colors.primaryPale,
    color: colors.primaryStrong,
    line: colors.primaryLine,
  },
  // Rose instead of red, as refused changes are not lost.
  refused: {
    icon: 'alert-circle',
    background: '#FFF1F2',
    color: '#BE123C',
    line: '#FECDD3',
  },
} as const;

const changes = (count: number): string => (count === 1 ? '1 change' : `${count} changes`);

type Look = (typeof LOOKS)[keyof typeof LOOKS];
type State = { look: Look; text: string; more: string };
type Offline = ReturnType<typeof useOffline>;

/** Text and colours of the banner. Null if the app is online and nothing waits. */
function stateOf({ online, pending, failed }: Offline): State | null {
  if (!online) {
    const waiting = pending ? ` · ${pending} waiting` : '';
    return { look: LOOKS.offline, text: `Offline · working from saved data${waiting}`, more: 'Details' };
  }
  if (pending) return { look: LOOKS.syncing, text: `Syncing ${changes(pending)}…`, more: 'Details' };
  if (failed) return { look: LOOKS.refused, text: `${changes(failed)} refused by server`, more: 'View' };
  return null;
}

type Props = {
  /** Adds the bottom safe-area inset, also while the banner is hidden. For screens without a tab bar below it. */
  padBottom?: boolean;
};

/** The banner at the bottom of the app that shows the connection and the waiting changes. A tap opens their list. */
export function OfflineBanner({ padBottom = false }: Props) {
  const offline = useOffline();
  const insets = useInsets();
  const state = stateOf(offline);
  if (!state) return padBottom && <View style={{ height: insets.bottom }} />;
  // The sheet's state is inside Strip, so that it closes together with the banner and does not open again by itself.
  return <Strip {...state} online={offline.online} padBottom={padBottom} />;
}

function Strip({ look, text, more, online, padBottom }: State & { online: boolean; padBottom: boolean }) {
  const busy = useSyncExternalStore(syncStatus.subscribe, syncStatus.isRunning);
  const insets = useInsets();
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${text}. ${more}`}
        onPress={() => setIsOpen(true)}
        style={[
          styles.strip,
          { backgroundColor: look.background, borderTopColor: look.line },
          padBottom && { paddingBottom: insets.bottom },
        ]}
      >
        <Icon name={look.icon} size={15} color={look.color} />
        <Text numberOfLines={2} style={[styles.text, { color: look.color }]}>
          {text}
        </Text>
        {busy && look === LOOKS.syncing ? (
          <ActivityIndicator size="small" color={look.color} />
        ) : (
          <Text style={[styles.more, { color: look.color }]}>{more}</Text>
        )}
      </Pressable>
      <SyncSheet
        visible={isOpen}
        onClose={() => setIsOpen(false)}
        onSync={() => void syncEverything()}
        busy={busy}
        online={online}
      />
    </>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: 40,
    paddingHorizontal: SCREEN_X,
    borderTopWidth: 1,
  },
  text: { flex: 1, ...type.tag },
  more: { ...type.tag, textDecorationLine: 'underline' },
});
