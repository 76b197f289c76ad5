import { View } from 'react-native';
import { fetchStaffSalary } from '../../accounting/salary/salaryClient';
import { isPending } from '../../accounting/salary/salaryRules';
import { showSalarySection } from '../../accounting/salary/salarySection';
import { usePageData } from '../../foundation/data/usePageData';
import { colors } from '../../foundation/look/tokens';
import { rupees } from '../../foundation/texts/amounts';
import type { Navigate } from '../../pages/pages';
import { HomePanel } from './HomePanel';
import { HomeRow } from './HomeRow';

type Props = {
  active: boolean;
  /** When the page's figures were read: the requests are read along with them. */
  readAt: number;
  onNavigate: Navigate;
};

/** Who waits for an advance on their wages; nothing where nobody does. */
export function AdvancesPanel({ active, readAt, onNavigate }: Props) {
  const { data } = usePageData({ active, what: readAt, read: () => fetchStaffSalary(), otherwise: '' });
  const waiting = data?.approvals.filter(isPending) ?? [];
  if (!waiting.length) return null;
  return (
    <HomePanel title="Salary Advances" badge="Needs Attention" badgeTone={colors.warning}>
      <View>
        {waiting.map(({ id, staffName, reason, amount }, position, { length }) => (
          <HomeRow
            key={id}
            title={staffName}
            sub={reason}
            right={rupees(amount)}
            isLast={position === length - 1}
            onPress={() => {
              showSalarySection('owner');
              onNavigate('salary');
            }}
          />
        ))}
      </View>
    </HomePanel>
  );
}
