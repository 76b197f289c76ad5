import type { ComponentProps } from 'react';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { readAmount } from '../../foundation/texts/typedInput';

type NumberBoxProps = ComponentProps<typeof NumberBox>;
type Props = Omit<NumberBoxProps, 'reads'> & Partial<Pick<NumberBoxProps, 'reads'>>;

/** A number field for rupees. Other props can make it one for another unit. */
export const MoneyInput = ({ reads = readAmount, ...box }: Props) => (
  <NumberBox sign="₹" placeholder="0" reads={reads} {...box} />
);
