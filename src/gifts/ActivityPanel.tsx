import { StyleSheet, View } from 'react-native';
import { Hint } from '../foundation/kit/Hint';
import { Panel } from '../foundation/kit/Panel';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';
import type { GiftEvent } from './giftClient';
import { visitEventLabel, visitSourceLabel } from './giftTexts';

const MAX_EVENTS = 20;

/** The latest things that visitors did on the gift page. */
export const ActivityPanel = ({ events }: { events: GiftEvent[] }) => (
  <Panel title="Activity">
    {!events.length && <Hint text="Nobody has opened it yet." />}
    {events.slice(0, MAX_EVENTS).map((event, nth) => (
      // Events have no id, and two can be identical, so the index is the key.
      // oxlint-disable-next-line react/no-array-index-key
      <View key={nth} style={styles.event}>
        <Text style={styles.what}>{visitEventLabel(event)}</Text>
        <Hint text={`${event.at.slice(5)} · ${visitSourceLabel(event.source)} · ${event.device}`} />
      </View>
    ))}
  </Panel>
);

const styles = StyleSheet.create({
  event: { paddingVertical: 9, borderTopWidth: 1, borderTopColor: colors.borderLight },
  what: { ...type.labelStrong, color: colors.text },
});
