import type { ReactElement, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmptyState } from '../../foundation/kit/EmptyState';
import type { FeatherName } from '../../foundation/kit/Icon';
import { panelItems } from '../../foundation/kit/PageList';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { StateBadge } from '../../foundation/kit/StateBadge';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { joinWithDots } from '../../foundation/texts/text';
import { dayLabel, readServerTime } from '../../foundation/texts/time';
import { colors, radius, tabularDigits, type } from '../../foundation/look/tokens';
import { ApprovalCard } from './ApprovalCard';
import type { AdvanceRequest, AttendanceDay, LedgerEntry, StaffSalary, TeamMember } from './salaryClient';
import { SalaryRow } from './SalaryRow';
import { isSalaryDebit } from './salaryRules';
import { lookupTable } from '../../foundation/texts/lookupTable';

type EmptyTexts = { icon: FeatherName; title?: string; text: string };

/** The rows in a titled panel, or an empty state if there are none. */
const panelOrEmpty = (
  title: string,
  sub: string,
  rows: ReactElement[],
  nothing: EmptyTexts,
  aside?: ReactNode,
  /** Needed for panels whose rows can appear, disappear or move; see `panelItems`. */
  name = '',
): ReactElement[] =>
  panelItems(rows.length ? rows : [<EmptyState key="none" {...nothing} />], title, aside, name, sub);

export const ledgerItems = ({ ledger }: StaffSalary): ReactElement[] =>
  panelOrEmpty(
    'Salary & Expense Ledger',
    'Detailed credit and debit history',
    ledger.map((entry) => <LedgerRow key={entry.id} entry={entry} />),
    {
      icon: 'book',
      title: 'No Ledger Entries',
      text: 'All salary earnings and payments are calculated live from attendance.',
    },
  );

export const attendanceItems = ({ attendance }: StaffSalary): ReactElement[] =>
  panelOrEmpty(
    'Attendance Calendar',
    'Daily punch register & records',
    attendance.map((day) => <DayRow key={day.date} day={day} />),
    {
      icon: 'calendar',
      title: 'No Attendance Records',
      text: 'Attendance is recorded daily at the counter.',
    },
  );

export const advanceItems = ({ advances }: StaffSalary, onRequest: () => void): ReactElement[] =>
  panelOrEmpty(
    'Salary Advance Requests',
    'Submit & track cash requests',
    advances.map((request) => <AdvanceRow key={request.id} request={request} />),
    {
      icon: 'inbox',
      title: 'No Advance Requests',
      text: 'Tap "Request" above if you need an advance salary payout.',
    },
    <SoftButton icon="plus" text="Request" label="Request an advance" onPress={onRequest} />,
  );

/** The managers' tab: advance requests to decide on, and the team's balances. */
export const ownerItems = ({ approvals, team }: StaffSalary, onReviewed: () => void): ReactElement[] => [
  ...panelOrEmpty(
    'Staff Advance Approvals',
    'Approve or reject staff cash requests',
    approvals.map((request) => (
      <ApprovalCard key={`request ${request.id}`} request={request} onReviewed={onReviewed} />
    )),
    { icon: 'check-circle', title: 'All Clear!', text: 'No pending advance salary requests right now.' },
    undefined,
    'approvals',
  ),
  ...panelOrEmpty(
    'Team Staff Summary',
    'Active staff balances & months completed',
    team.map((member) => <MemberRow key={member.id} member={member} />),
    { icon: 'users', text: 'No Team Records' },
  ),
];

function LedgerRow({ entry }: { entry: LedgerEntry }) {
  const isDeduction = isSalaryDebit(entry);
  return (
    <SalaryRow
      title={entry.note || entry.type.toUpperCase() || 'Entry'}
      lines={[entry.date]}
      amount={`${isDeduction ? '-' : '+'}${rupees(Math.abs(entry.amount))}`}
      tone={isDeduction ? colors.danger : colors.success}
    />
  );
}

const DAY_STATES: Record<string, { text: string; tone: string }> = lookupTable({
  absent: { text: 'ABSENT', tone: colors.danger },
  half: { text: 'HALF DAY', tone: colors.warning },
  late: { text: 'LATE', tone: colors.warningStrong },
  holiday: { text: 'HOLIDAY', tone: colors.primary },
});
const PRESENT = { text: 'PRESENT', tone: colors.success };

function DayRow({ day }: { day: AttendanceDay }) {
  const date = readServerTime(day.date);
  const [number = '', month = ''] = date ? dayLabel(date).split(' ') : [];
  const times = [day.inTime && `In: ${day.inTime}`, day.outTime && `Out: ${day.outTime}`];
  return (
    <SalaryRow
      mark={
        <View style={styles.day}>
          <Text style={styles.number}>{number.padStart(2, '0')}</Text>
          <Text style={styles.month}>{month}</Text>
        </View>
      }
      title={day.date}
      lines={[day.note, joinWithDots(...times)]}
    >
      <StateBadge {...(DAY_STATES[day.status] ?? PRESENT)} />
    </SalaryRow>
  );
}

const ADVANCE_COLORS: Record<string, string> = lookupTable({
  approved: colors.success,
  rejected: colors.danger,
});

function AdvanceRow({ request }: { request: AdvanceRequest }) {
  const status = request.status.toLowerCase() || 'pending';
  return (
    <SalaryRow title={rupees(request.amount)} lines={[request.reason, request.date]}>
      <StateBadge text={status.toUpperCase()} tone={ADVANCE_COLORS[status] ?? colors.warning} />
    </SalaryRow>
  );
}

const MemberRow = ({ member }: { member: TeamMember }) => (
  <SalaryRow
    title={member.name}
    lines={[`${member.workedDays} d worked · ${rupees(member.monthlySalary)}/mo`]}
    amount={`${member.balance < 0 ? '-' : '+'}${rupees(Math.abs(member.balance))}`}
    tone={member.balance < 0 ? colors.danger : colors.success}
  >
    <Text style={styles.month}>{member.score}% Att.</Text>
  </SalaryRow>
);

const styles = StyleSheet.create({
  day: {
    width: 44,
    paddingVertical: 5,
    alignItems: 'center',
    borderRadius: radius.field,
    backgroundColor: colors.surfaceMuted,
  },
  number: { ...type.price, color: colors.text },
  month: { ...tabularDigits, ...type.label, color: colors.textMuted },
});
