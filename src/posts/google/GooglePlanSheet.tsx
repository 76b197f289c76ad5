import { showWarningAlert } from '../../foundation/alerts/alertStore';
import { SHOP_CITY } from '../../foundation/config';
import { Field } from '../../foundation/kit/Field';
import { Hint } from '../../foundation/kit/Hint';
import { PillChoice } from '../../foundation/kit/PillChoice';
import { readTime, valueOr } from '../../foundation/texts/typedInput';
import { PostPlanSheet } from '../PostPlanSheet';
import type { GooglePlan } from './googleClient';

type Props = {
  plan: GooglePlan;
  onChange: (plan: GooglePlan) => void;
  /** The AI is writing the posts. */
  busy: boolean;
  onClose: () => void;
  onSubmit: (plan: GooglePlan) => void;
};

export function GooglePlanSheet({ plan, onChange, busy, onClose, onSubmit }: Props) {
  function submit(): void {
    const time = valueOr(readTime(plan.time), '');
    if (time) onSubmit({ ...plan, time });
    else showWarningAlert('Post Time', 'Type the time as HH:MM, for example 10:00.');
  }
  return (
    <PostPlanSheet
      title="Plan Google Posts"
      about={`One post a day, a different in-stock product each day, written for ${SHOP_CITY} local search. Posts never mention a price.`}
      label="Days"
      days={plan.days}
      onDays={(days) => onChange({ ...plan, days })}
      submitLabel={`Schedule ${plan.days} Days`}
      busy={busy}
      onClose={onClose}
      onSubmit={submit}
    >
      <Field
        label="Post Time (24h)"
        value={plan.time}
        onChange={(time) => onChange({ ...plan, time })}
        placeholder="10:00"
      />
      <PillChoice
        label="Already Scheduled Posts"
        choices={[
          { key: 'keep', text: 'Keep Them' },
          { key: 'replace', text: 'Replace Them' },
        ]}
        value={plan.replaces ? 'replace' : 'keep'}
        onChange={(choice) => onChange({ ...plan, replaces: choice === 'replace' })}
      />
      {busy && <Hint text="AI is writing each post — this can take a minute." />}
    </PostPlanSheet>
  );
}
