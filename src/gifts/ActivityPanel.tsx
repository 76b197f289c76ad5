import { StyleSheet, View } from 'react-native';
import { Hint } from '../foundation/kit/Hint';
import { Panel } from '../foundation/kit/Panel';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';
import type { GiftEvent } from './giftClient';
import { eventLabel, sourceLabel } from './giftTexts';

const SHOWN = 20;

/** What visitors did last. */
export const ActivityPanel = ({ events }: { events: GiftEvent[] }) => (
  <Panel title="Activity">
    {!events.length && <Hint text="Nobody has opened it yet." />}
    {events.slice(0, SHOWN).map((event, nth) => (
      // Two visitors may do the same in the same second.
      // oxlint-disable-next-line react/no-array-index-key
      <View key={nth} style={styles.event}>
        <Text style={styles.what}>{eventLabel(event)}</Text>
        <Hint text={`${event.at.slice(5)} · ${sourceLabel(event.source)} · ${event.device}`} />
      </View>
    ))}
  </Panel>
);

const styles = StyleSheet.create({
  event: { paddingVertical: 9, borderTopWidth: 1, borderTopColor: colors.borderLight },
  what: { ...type.labelStrong, color: colors.text },
});
