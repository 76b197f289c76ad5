import { type Reading, readWhole } from '../foundation/texts/typed';
import { money } from './kit/adLabels';

/** Reads a budget in whole rupees. More than the most is a digit too many, and ten times the money. */
export const budgetUpTo =
  (most: number) =>
  (text: string): Reading<number> => {
    const budget = readWhole(text);
    return budget.is === 'read' && budget.value > most
      ? { is: 'unclear', ask: `The budget can be ${money(most)} at most.` }
      : budget;
  };
