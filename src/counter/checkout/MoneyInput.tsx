import type { ComponentProps } from 'react';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { readAmount } from '../../foundation/texts/typed';

type Box = ComponentProps<typeof NumberBox>;
type Props = Omit<Box, 'reads'> & Partial<Pick<Box, 'reads'>>;

/** An amount being typed. */
export const MoneyInput = ({ reads = readAmount, ...box }: Props) => (
  <NumberBox sign="₹" placeholder="0" reads={reads} {...box} />
);
