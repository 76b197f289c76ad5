import { StyleSheet, View } from 'react-native';
import { FitText } from '../../foundation/kit/FitText';
import { Icon } from '../../foundation/kit/Icon';
import { Monogram } from '../../foundation/kit/Monogram';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, radius, SECTION_Y, tabularDigits, type } from '../../foundation/look/tokens';
import type { StaffSalary } from './salaryClient';
import { advanceRecovery, dailyRateOf, performanceTier, timeWorked } from './salaryRules';

type Props = { salary: StaffSalary };

/** Top of the salary page: the staff member, the account balance and the figures behind it. */
export function SalaryHead({ salary }: Props) {
  const { monthlySalary, workedDays, earned, advanceTaken, leaveDays, absentDays, halfDays } = salary;
  const rate = dailyRateOf(salary);
  return (
    <View style={styles.all}>
      <Person salary={salary} />
      <Balance salary={salary} />
      <Performance salary={salary} />
      <View style={styles.grid}>
        <Figure label="MONTHLY SALARY" value={rupees(monthlySalary)} sub="Contract Base" />
        <Figure label="PER DAY RATE" value={rupees(rate)} sub="Monthly ÷ 30 · every month = 30 days" />
        <Figure label="Time Worked" value={timeWorked(salary)} sub={`${workedDays} paid days`} />
        <Figure
          label="Gross Earned"
          value={rupees(earned)}
          sub={`${workedDays} d × ₹${rate}/d`}
          tone={colors.success}
        />
        <Figure
          label="Advance Taken"
          value={rupees(advanceTaken)}
          sub="Cash & withdrawals"
          tone={colors.danger}
        />
        <Figure
          label="Leaves & Offs"
          value={String(leaveDays + absentDays + halfDays)}
          sub={`${leaveDays} lv · ${absentDays} abs · ${halfDays} hlf`}
          tone={colors.warning}
        />
      </View>
    </View>
  );
}

const Person = ({ salary: { name, role, mobile } }: Props) => (
  <Panel style={styles.person}>
    <Monogram soft letters={[...name.trim()][0]?.toUpperCase() ?? ''} size={48} />
    <View style={styles.grows}>
      <Text numberOfLines={1} style={styles.name}>
        {name}
      </Text>
      <Text numberOfLines={1} style={styles.muted}>
        {joinWithDots(role.replaceAll('_', ' ').toUpperCase(), mobile)}
      </Text>
    </View>
  </Panel>
);

function Balance({ salary }: Props) {
  const { balance, duesText, workedDays, earned, bonus, advanceTaken } = salary;
  const inCredit = balance >= 0;
  const parts = [
    `${workedDays} d × ₹${dailyRateOf(salary)} = ${rupees(earned)}`,
    bonus ? ` + bonus ${rupees(bonus)}` : '',
    ` − advance ${rupees(advanceTaken)}`,
  ];
  return (
    <View
      style={[styles.balance, { backgroundColor: inCredit ? colors.successStrong : colors.dangerStrong }]}
    >
      <View style={styles.spread}>
        <Text style={styles.onColor}>NET ACCOUNT BALANCE</Text>
        <View style={styles.state}>
          <Icon name={inCredit ? 'check-circle' : 'alert-triangle'} size={13} color={colors.white} />
          <Text style={styles.stateText}>{inCredit ? 'SURPLUS EARNING' : 'ADVANCE OVERDRAWN'}</Text>
        </View>
      </View>
      <FitText text={rupees(Math.abs(balance))} size={34} style={styles.total} />
      <Text style={styles.onColor}>⏱ {duesText || 'Account fully settled up to date'}</Text>
      <Text style={styles.onColor}>{parts.join('')}</Text>
    </View>
  );
}

function Performance({ salary }: Props) {
  const tier = performanceTier(salary);
  const recovery = advanceRecovery(salary);
  const amount = rupees(Math.abs(salary.balance));
  return (
    <Panel style={styles.standing}>
      <View style={styles.spread}>
        <Text style={[styles.tier, { color: tier.color }]}>{tier.text}</Text>
        <Text style={styles.muted}>{salary.score}% Attendance Score</Text>
      </View>
      <Text style={styles.goal}>{recovery ? '🎯 Recovery Target Goal' : '🏆 Great Work! Clean Account'}</Text>
      {recovery ? (
        <>
          <Text style={styles.sentence}>
            Work <Text style={styles.strong}>{recovery.days} more days</Text> (₹{dailyRateOf(salary)}
            /day) to clear {amount} negative balance!
          </Text>
          <View style={styles.bar}>
            <View
              style={[
                styles.filled,
                {
                  width: `${recovery.percent}%`,
                  backgroundColor: recovery.percent > 70 ? colors.success : colors.warning,
                },
              ]}
            />
          </View>
          <View style={styles.spread}>
            <Text style={styles.muted}>{recovery.percent}% Recovered</Text>
            <Text style={styles.muted}>{amount} remaining</Text>
          </View>
        </>
      ) : (
        <Text style={styles.sentence}>
          You have {amount} in surplus earnings ready to claim. Keep your high attendance streak active!
        </Text>
      )}
    </Panel>
  );
}

type FigureProps = { label: string; value: string; sub: string; tone?: string };

const Figure = ({ label, value, sub, tone = colors.text }: FigureProps) => (
  <Panel style={styles.figure}>
    <Text numberOfLines={1} style={styles.muted}>
      {label}
    </Text>
    <FitText text={value} size={19} style={[styles.value, { color: tone }]} />
    <Text style={styles.muted}>{sub}</Text>
  </Panel>
);

const styles = StyleSheet.create({
  all: { gap: SECTION_Y },
  person: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  grows: { flex: 1, gap: 2 },
  name: { ...type.title, color: colors.text },
  muted: { ...tabularDigits, ...type.label, color: colors.textMuted },
  balance: { gap: 6, padding: 16, borderRadius: radius.md },
  spread: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 10,
    rowGap: 4,
  },
  state: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: radius.lg,
    backgroundColor: colors.glass,
  },
  stateText: { ...type.badge, color: colors.white },
  total: { ...type.strongFigure, color: colors.white },
  onColor: { ...tabularDigits, ...type.textSmall, color: colors.white },
  standing: { gap: 8 },
  tier: type.heading,
  goal: { ...type.name, color: colors.text },
  sentence: { ...type.textSmall, color: colors.textSecondary },
  strong: { ...type.strong, color: colors.text },
  bar: { height: 8, borderRadius: 4, overflow: 'hidden', backgroundColor: colors.surfaceMuted },
  filled: { height: '100%', borderRadius: 4 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  figure: { flexGrow: 1, flexBasis: '45%', gap: 2, paddingVertical: 11 },
  value: type.strongFigure,
});
