import type { AdsOverview } from '../../ads/adTotals';
import { rupees } from '../../foundation/texts/amounts';
import { ageLabel } from '../../foundation/texts/time';
import { colors } from '../../foundation/look/tokens';
import { CardLine, FigureCard } from './FigureCard';
import { useNow } from '../../foundation/data/useNow';

type Props = {
  ads: AdsOverview | null;
  /** When the figures on the page were loaded. */
  fetchedAt: number;
  onPress: () => void;
};

const A_MINUTE_MS = 60_000;

/** What was spent on Meta and Google ads this month. */
export function AdSpendCard({ ads, fetchedAt, onPress }: Props) {
  /** A dash for a platform that has not reported yet, because ₹0 would be wrong. */
  const spent = (amount: number, answeredAt: number | null): string => (answeredAt ? rupees(amount) : '—');
  const now = useNow(A_MINUTE_MS);
  const oldest = Math.min(ads?.metaAt ?? fetchedAt, ads?.googleAt ?? fetchedAt);
  return (
    <FigureCard
      label="Ad Spend · Month"
      icon="target"
      tone={colors.primary}
      value={ads ? rupees(ads.totalSpend) : '—'}
      onPress={onPress}
    >
      <CardLine>
        {ads
          ? `Meta ${spent(ads.metaSpent, ads.metaAt)} · Google\u00A0${spent(ads.googleSpent, ads.googleAt)}`
          : 'Ads not connected'}
      </CardLine>
      {fetchedAt - oldest > A_MINUTE_MS && <CardLine>Updated {ageLabel(oldest, now)}</CardLine>}
    </FigureCard>
  );
}
