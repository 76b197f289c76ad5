import { EmptyState } from '../../foundation/kit/EmptyState';
import { FailedState, LoadingState } from '../../foundation/kit/LoadState';

type Props = {
  /** Whether orders have loaded at all, however old they are. */
  isKnown: boolean;
  error: string;
  refreshing: boolean;
  onRetry: () => void;
  isSearch: boolean;
};

/** Shown in place of the order cards: a loading state, an error, or that there are no orders. */
export function OrdersPlaceholder({ isKnown, error, refreshing, onRetry, isSearch }: Props) {
  const isExpired = /Authentication expired|re-login/.test(error);
  if (error && !refreshing && (isExpired || !isKnown))
    return (
      <FailedState title={isExpired ? 'Session Expired' : undefined} message={error} onRetry={onRetry} />
    );
  if (!isKnown) return <LoadingState text="Fetching live orders…" />;
  return (
    <EmptyState
      icon="shopping-bag"
      title="No Orders Found"
      text={
        isSearch
          ? 'No orders match your search criteria.'
          : 'New incoming orders from website and WhatsApp will appear here automatically.'
      }
    />
  );
}
