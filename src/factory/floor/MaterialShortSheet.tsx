import { tellDone } from '../../foundation/alerts/alertStore';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { useNewestWins } from '../../foundation/data/newestWins';
import { useOneAtATime } from '../../foundation/turns/useOneAtATime';
import { reportMaterialShort } from '../batch/batchChanges';
import { tellOutcome } from '../tellOutcome';

type Props = {
  /** Stays with the page: whoever closes the sheet to look at a shelf types on. */
  text: string;
  onChange: (text: string) => void;
  onClose: () => void;
};

/** Tells owner and manager what the floor runs out of. */
export function MaterialShortSheet({ text, onChange, onClose }: Props) {
  const { running, start } = useOneAtATime('material short');
  const opening = useNewestWins();
  const note = text.trim();
  const send = (): void =>
    void start(async () => {
      const isOpen = opening.ask();
      const outcome = await reportMaterialShort(note);
      tellOutcome(outcome, 'Nahi gaya');
      if (!outcome.success) return;
      onChange('');
      if (isOpen()) onClose();
      tellDone('Bhej diya', 'Owner aur manager ko bata diya.');
    });
  return (
    <FormSheet
      visible
      title="Material kam hai"
      submitLabel="Bhejo"
      busy={running}
      disabled={!note}
      onClose={onClose}
      onSubmit={send}
    >
      <Field
        label="Kya kam hai / kam aaya — owner aur manager ko turant pata chalega."
        placeholder="Jaise: kaju 2 kg kam aaya, ghee khatam"
        value={text}
        onChange={onChange}
        multiline
        autoFocus
      />
    </FormSheet>
  );
}
