import { PillChoice } from './PillChoice';

export const PAYMENT_MODES = ['Cash', 'UPI', 'Bank', 'Cheque'] as const;
export type PaymentMode = (typeof PAYMENT_MODES)[number];

const CHOICES = PAYMENT_MODES.map((mode) => ({ key: mode, text: mode }));

type Props = { value: PaymentMode; onChange: (mode: PaymentMode) => void };

/** The choice of how money was paid. */
export const ModePills = (props: Props) => <PillChoice label="Payment Mode" choices={CHOICES} {...props} />;
