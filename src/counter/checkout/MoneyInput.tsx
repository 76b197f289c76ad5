import type { ComponentProps } from 'react';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { readAmount } from '../../foundation/texts/typed';

/** An amount being typed. */
export const MoneyInput = (box: ComponentProps<typeof NumberBox>) => (
  <NumberBox sign="₹" placeholder="0" reads={readAmount} {...box} />
);
