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
      about="Creates automated daily posts for retail sale products with high-engagement captions and optimal hashtags."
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
        text="Clear existing unposted queue and regenerate cleanly"
        on={plan.replaces}
        onChange={(replaces) => change({ replaces })}
      />
      <SwitchRow
        title="Use AI LLM Copywriter"
        text={plan.usesAi ? 'AI LLM enabled' : 'Default: 0-Cost Algorithmic Engine (<0.3s & $0 bills)'}
        on={plan.usesAi}
        onChange={(usesAi) => change({ usesAi })}
      />
    </PostPlanSheet>
  );
}
