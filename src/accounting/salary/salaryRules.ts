import { VIOLET } from '../../foundation/kit/kitColors';
import { roundTo } from '../../foundation/texts/numbers';
import { colors } from '../../foundation/look/tokens';
import type { StaffSalary } from './salaryClient';

/** Wages are calculated with 30 days in every month. */
const MONTH_DAYS = 30;

export function dailyRateOf({ dailyRate, monthlySalary }: Pick<StaffSalary, 'dailyRate' | 'monthlySalary'>) {
  return dailyRate || Math.round(monthlySalary / MONTH_DAYS) || 1;
}

/** "1 mo 17 d" */
export function timeWorked({
  monthsCompleted,
  monthProgress,
  workedDays,
}: Pick<StaffSalary, 'monthsCompleted' | 'monthProgress' | 'workedDays'>): string {
  const months = monthsCompleted ?? Math.floor(workedDays / MONTH_DAYS);
  const days = monthProgress ?? roundTo(workedDays % MONTH_DAYS, 1);
  if (!months) return `${days} d`;
  return days ? `${months} mo ${days} d` : `${months} mo`;
}

/** How far a staff member has worked off an overdrawn account; null if nothing is owed. */
export function advanceRecovery(
  salary: Pick<StaffSalary, 'balance' | 'advanceTaken' | 'dailyRate' | 'monthlySalary'>,
) {
  const { balance, advanceTaken } = salary;
  if (balance >= 0) return null;
  const owed = -balance;
  const recoveredPercent = advanceTaken > 0 ? ((advanceTaken - owed) / advanceTaken) * 100 : 0;
  return {
    days: Math.ceil(owed / dailyRateOf(salary)),
    // Never shows 100 % while something is still owed.
    percent: Math.min(99, Math.max(0, Math.round(recoveredPercent))),
  };
}

export function performanceTier({ score, balance }: Pick<StaffSalary, 'score' | 'balance'>) {
  if (score >= 95 && balance >= 0) return { text: '💎 Diamond Star', color: colors.primary };
  if (score >= 90) return { text: '🥇 Gold Performer', color: colors.success };
  if (score >= 80) return { text: '🥈 Silver Performer', color: VIOLET };
  return { text: '🌟 Bronze Performer', color: colors.warning };
}

/** Whether a ledger entry takes money off the account. */
export const isSalaryDebit = ({ type, amount }: { type: string; amount: number }): boolean =>
  amount > 0 && ['advance', 'payment'].includes(type);

/** Whether an advance request still waits for a decision. */
export const isAdvancePending = ({ status }: { status: string }): boolean => status === 'pending';
