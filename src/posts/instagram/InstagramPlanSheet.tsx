import { PillChoice } from '../../foundation/kit/PillChoice';
import { SwitchRow } from '../../foundation/kit/SwitchRow';
import { PostPlanSheet } from '../PostPlanSheet';
import type { InstagramPlan } from './instagramClient';

type Props = {
  plan: InstagramPlan;
  onChange: (plan: InstagramPlan) => void;
  onClose: () => void;
  onSubmit: () => void;
};

const TIMES = ['10:30', '11:30', '14:00', '18:30', '20:30'].map((time) => ({ key: time, text: time }));

export function InstagramPlanSheet({ plan, onChange, onClose, onSubmit }: Props) {
  const change = (next: Partial<InstagramPlan>): void => onChange({ ...plan, ...next });
  return (
    <PostPlanSheet
      title="Auto-Generate Posts"
      about="One post a day about goods that are on sale, with its caption and hashtags."
      label="Schedule Duration"
      days={plan.days}
      onDays={(days) => change({ days })}
      submitLabel={`Generate ${plan.days} Days Now`}
      onClose={onClose}
      onSubmit={onSubmit}
    >
      <PillChoice
        label="Daily Posting Time"
        choices={TIMES}
        value={plan.time}
        onChange={(time) => change({ time })}
      />
      <SwitchRow
        title="Replace Future Scheduled Posts"
        text="Posts that are not up yet make room for new ones"
        on={plan.replaces}
        onChange={(replaces) => change({ replaces })}
      />
      <SwitchRow
        title="Have AI Write the Captions"
        text={
          plan.usesAi ? 'An AI writes each one, which takes longer' : 'Ready-made captions, at once and free'
        }
        on={plan.usesAi}
        onChange={(usesAi) => change({ usesAi })}
      />
    </PostPlanSheet>
  );
}
