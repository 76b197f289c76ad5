import type { ReactNode } from 'react';
import { CLOSES_WITHOUT_ASKING } from '../foundation/forms/useForm';
import { FormSheet } from '../foundation/kit/FormSheet';
import { Hint } from '../foundation/kit/Hint';
import { PillChoice } from '../foundation/kit/PillChoice';

type Props = {
  title: string;
  /** Explains what will be planned. */
  about: string;
  /** Label of the choice of days. */
  label: string;
  days: number;
  onDays: (days: number) => void;
  submitLabel: string;
  busy?: boolean;
  onClose: () => void;
  onSubmit: () => void;
  children: ReactNode;
};

const DAYS = [7, 15, 30].map((days) => ({ key: days, text: `${days} Days` }));

/** The form with which Instagram or Google posts are scheduled for the next days. */
export const PostPlanSheet = ({ about, label, days, onDays, children, ...sheet }: Props) => (
  <FormSheet form={CLOSES_WITHOUT_ASKING} {...sheet}>
    <Hint text={about} />
    <PillChoice label={label} choices={DAYS} value={days} onChange={onDays} />
    {children}
  </FormSheet>
);
