import { showSuccessAlert } from '../../foundation/alerts/alertStore';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { useForm } from '../../foundation/forms/useForm';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { reportMaterialShort } from '../batch/batchChanges';
import { tellOutcome } from '../tellOutcome';

/** Form for telling the owner and the managers which material is running out. */
export function MaterialShortSheet({ onClose }: { onClose: () => void }) {
  // The text is kept when the form is closed, for example to look at a shelf.
  const form = useForm({
    draftKey: 'material short',
    record: { text: '' },
    readLatest: null,
    keepsInputOnClose: true,
  });
  const { text } = form.now;
  const { running, start } = useNamedLock('material short');
  const openings = useLatestOnlyGuard();
  const send = (): void =>
    void start(async () => {
      const isStillOpen = openings.startRequest();
      const outcome = await form.save((typed) => reportMaterialShort(typed.text.trim()));
      tellOutcome(outcome, 'Nahi gaya');
      if (!outcome.success) return;
      if (isStillOpen()) onClose();
      showSuccessAlert('Bhej diya', 'Owner aur manager ko bata diya.');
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
