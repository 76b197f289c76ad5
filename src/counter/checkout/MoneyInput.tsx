import type { ComponentProps } from 'react';
import { NumberBox } from '../../foundation/kit/NumberBox';

/** An amount being typed. Everything but digits and the point is dropped. */
export const MoneyInput = ({ onChange, ...box }: ComponentProps<typeof NumberBox>) => (
  <NumberBox sign="₹" placeholder="0" onChange={(text) => onChange(text.replace(/[^\d.]/g, ''))} {...box} />
);
