import type { Dispatch, ReactElement, SetStateAction } from 'react';
import { StyleSheet } from 'react-native';
import { Field } from '../../foundation/kit/Field';
import { Panel } from '../../foundation/kit/Panel';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { TabPills } from '../../foundation/kit/TabPills';
import { Text } from '../../foundation/kit/Text';
import { dateLabel, dayInIndia, shiftDay } from '../../foundation/texts/time';
import { colors, SECTION_Y, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import type { PartyDetail, PartyReminder } from '../partyRecords';
import { addReminder, completeReminder } from '../partyWrites';
import type { PartyFormDefaults } from './ReceiveCard';
import { StatementRow } from './StatementRow';
import { tabPanelItems } from './statementItems';
import { showWriteResult } from './showWriteResult';

type Changed = { onChanged: () => unknown };
type Adding = Changed & {
  /** Kept by the caller, so that it is still there after a look at another tab. */
  title: string;
  setTitle: Dispatch<SetStateAction<string>>;
  formDefaults: PartyFormDefaults;
  onFormDefaultsChange: (next: PartyFormDefaults) => void;
};

/** The form for a new follow-up reminder, and the party's reminders below it. */
export const reminderItems = (detail: PartyDetail, adding: Adding): ReactElement[] => [
  <NewReminder key="new" customerId={detail.profile.id} {...adding} />,
  ...tabPanelItems(
    'reminders',
    detail,
    detail.reminders.map((reminder) => (
      <ReminderRow key={reminder.id} reminder={reminder} onChanged={adding.onChanged} />
    )),
  ),
];

function ReminderRow({ reminder, onChanged }: Changed & { reminder: PartyReminder }) {
  const { id, title, description, dueDate, status } = reminder;
  const { running, start } = useNamedLock(`reminder ${id}`);
  const complete = () =>
    start(async () => {
      const sent = completeReminder(id);
      if (await showWriteResult(sent, `Done: ${title}`, 'Reminder', 'Could not complete reminder.'))
        await onChanged();
    });
  return (
    <StatementRow icon="clock" title={title} sub={[dateLabel(dueDate), description]}>
      {status === 'done' ? (
        <Text style={styles.done}>Done</Text>
      ) : (
        <SoftButton
          icon="check"
          text="Done"
          label={`Done: ${title}`}
          busy={running}
          onPress={() => void complete()}
        />
      )}
    </StatementRow>
  );
}

const DAY_OPTIONS = [
  { key: 1, text: 'Tomorrow' },
  { key: 3, text: 'In 3 days' },
  { key: 7, text: 'Next week' },
];

function NewReminder({
  customerId,
  title,
  setTitle,
  formDefaults,
  onFormDefaultsChange,
  onChanged,
}: Adding & { customerId: number }) {
  const { remindInDays: days } = formDefaults;
  const { running, start } = useNamedLock(`new reminder ${customerId}`);

  const save = () =>
    start(async () => {
      const date = shiftDay(dayInIndia(), days);
      const sent = addReminder({ customerId, title, date });
      const done = `Reminder set for ${dateLabel(date)}`;
      if (!(await showWriteResult(sent, done, 'Reminder', 'Could not add reminder.'))) return;
      // Clear the field only if the user has not started to type the next reminder.
      setTitle((now) => (now === title ? '' : now));
      await onChanged();
    });

  return (
    <Panel title="Add a reminder" style={styles.card}>
      <Field label="Title" value={title} onChange={setTitle} placeholder="What to follow up on" />
      <TabPills
        tabs={DAY_OPTIONS}
        value={days}
        onChange={(next) => onFormDefaultsChange({ ...formDefaults, remindInDays: next })}
      />
      <SoftButton
        icon="plus"
        text="Save reminder"
        busy={running}
        disabled={!title.trim()}
        onPress={() => void save()}
      />
    </Panel>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12, marginTop: SECTION_Y },
  done: { ...type.labelStrong, color: colors.textMuted },
});
