import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { label } from '../../foundation/look/formStyles';
import { Pill } from '../../foundation/kit/Pill';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { TabPills } from '../../foundation/kit/TabPills';
import { Text } from '../../foundation/kit/Text';
import { whenLabel } from '../batch/dueLabels';
import { futureOrInAnHour, laterDays, type ReadyBy, readyChoices, timeChoicesOn } from './readyBy';
import { clock } from '../../platform/clock';
import { dayInIndia } from '../../foundation/texts/time';

type Props = { value: ReadyBy; onChange: (readyBy: ReadyBy) => void };

/** Chooses when a plan has to be ready: in an hour, today, tomorrow, or on a day in the next two weeks. */
export function ReadyByPicker({ value, onChange }: Props) {
  const [opened] = useState(clock.now);
  const readyBy = futureOrInAnHour(value, opened);
  const [day = '', time = '10:00'] = readyBy.split(' ');
  const choices = readyChoices(opened);
  const later = laterDays(opened);
  const isLater = later.some(({ key }) => key === day);
  const isOffered = isLater || choices.some(({ key }) => key === readyBy);
  return (
    <View style={styles.picker}>
      <Text style={label}>Ready by (kab tak chahiye)</Text>
      <TabPills
        // A time that was chosen earlier and is no longer offered is still shown, because it will be sent.
        tabs={
          isOffered ? choices : [{ key: readyBy, text: whenLabel(readyBy, dayInIndia(opened)) }, ...choices]
        }
        value={readyBy}
        onChange={onChange}
      />
      <Text style={label}>Ya aage ki date (staff ko list mein dikhega, ring usi din)</Text>
      <ScrollRow contentContainerStyle={styles.days}>
        {later.map(({ key, text }) => (
          <Pill
            key={key}
            text={text}
            on={key === day}
            onPress={() => onChange(`${key} ${isLater ? time : '10:00'}`)}
          />
        ))}
      </ScrollRow>
      {isLater && <TabPills tabs={timeChoicesOn(day)} value={readyBy} onChange={onChange} />}
    </View>
  );
}

const styles = StyleSheet.create({ picker: { gap: 8 }, days: { gap: 8, paddingVertical: 2 } });
