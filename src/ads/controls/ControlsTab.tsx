import { StyleSheet } from 'react-native';
import { PageList } from '../../foundation/kit/PageList';
import { SECTION_Y } from '../../foundation/look/tokens';
import type { usePageData } from '../../foundation/data/usePageData';
import type { AdsPilotState } from '../adsRecords';
import { FadeIn } from '../kit/FadeIn';
import { Skeleton } from '../kit/Skeleton';
import { useAdChanges } from '../useAdChanges';
import { AccountsPanel } from './AccountsPanel';
import { AiCampaignsPanel } from './AiCampaignsPanel';
import { AreasPanel } from './AreasPanel';
import { BudgetPanel } from './BudgetPanel';

type Props = { page: ReturnType<typeof usePageData<AdsPilotState>> };

/** Props of all panels: the state to show, and the functions to change it. */
export type ControlProps = Pick<Props['page'], 'change'> & {
  pilot: AdsPilotState;
  adChanges: ReturnType<typeof useAdChanges>;
};

/** Settings of the ads AI: its budget, campaigns, areas and accounts. */
export function ControlsTab({ page }: Props) {
  const { data: pilot, error, reloadUntilAnswered, change } = page;
  const adChanges = useAdChanges(reloadUntilAnswered);
  const shared = pilot && { pilot, adChanges, change };
  const panels = shared
    ? [
        <BudgetPanel key="budget" {...shared} />,
        <AiCampaignsPanel key="campaigns" {...shared} />,
        <AreasPanel key="areas" {...shared} />,
        <AccountsPanel key="accounts" {...shared} />,
      ]
    : [<Skeleton key="first" height={240} />, <Skeleton key="second" height={160} />];
  return (
    <PageList
      {...page.listProps}
      problem={adChanges.problem || error}
      items={
        pilot || !error
          ? panels.map((panel, nth) => (
              <FadeIn key={panel.key} delay={nth * 70} style={styles.panel}>
                {panel}
              </FadeIn>
            ))
          : undefined
      }
    />
  );
}

const styles = StyleSheet.create({ panel: { marginBottom: SECTION_Y } });
