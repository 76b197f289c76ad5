import type { ComponentProps } from 'react';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { readAmount } from '../../foundation/texts/typedInput';

type NumberBoxProps = ComponentProps<typeof NumberBox>;
type Props = Omit<NumberBoxProps, 'reads'> & Partial<Pick<NumberBoxProps, 'reads'>>;

/** A number field for rupees. `sign` and `reads` can be set for another unit, such as per cent. */
export const MoneyInput = ({ reads = readAmount, ...box }: Props) => (
  <NumberBox sign="₹" placeholder="0" reads={reads} {...box} />
);
