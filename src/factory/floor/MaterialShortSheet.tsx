import { tellDone } from '../../foundation/alerts/alertStore';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { useNewestWins } from '../../foundation/data/newestWins';
import { useForm } from '../../foundation/forms/useForm';
import { useOneAtATime } from '../../foundation/turns/useOneAtATime';
import { reportMaterialShort } from '../batch/batchChanges';
import { tellOutcome } from '../tellOutcome';

/** Form for telling the owner and the managers which material is running out. */
export function MaterialShortSheet({ onClose }: { onClose: () => void }) {
  // The text is kept when the form is closed, for example to look at a shelf.
  const form = useForm({ of: 'material short', record: { text: '' }, shared: null, stays: true });
  const { text } = form.now;
  const { running, start } = useOneAtATime('material short');
  const openings = useNewestWins();
  const send = (): void =>
    void start(async () => {
      const isStillOpen = openings.ask();
      const outcome = await form.save((typed) => reportMaterialShort(typed.text.trim()));
      tellOutcome(outcome, 'Nahi gaya');
      if (!outcome.success) return;
      if (isStillOpen()) onClose();
      tellDone('Bhej diya', 'Owner aur manager ko bata diya.');
    });
  return (
    <FormSheet
      form={form}
      title="Material kam hai"
      submitLabel="Bhejo"
      busy={running}
      disabled={!text.trim()}
      onClose={onClose}
      onSubmit={send}
    >
      <Field
        label="Kya kam hai / kam aaya — owner aur manager ko turant pata chalega."
        placeholder="Jaise: kaju 2 kg kam aaya, ghee khatam"
        {...form.field('text')}
        multiline
        autoFocus
      />
    </FormSheet>
  );
}
