import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { usePageToast } from '../../foundation/alerts/usePageToast';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { FailedState } from '../../foundation/kit/LoadState';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { PageList } from '../../foundation/kit/PageList';
import { PhotoModal } from '../../foundation/kit/PhotoModal';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { TabPills } from '../../foundation/kit/TabPills';
import { describeError } from '../../foundation/requests/failures';
import { colors, SECTION_Y } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { searchByWords } from '../../foundation/texts/wordSearch';
import { haptics } from '../../platform/haptics';
import { ReviewCard } from './ReviewCard';
import {
  approveReview,
  deleteReview,
  fetchReviews,
  type ReviewList,
  type ReviewTab,
  type StoreReview,
} from './reviewsClient';

type Props = { active: boolean; onBack: () => void };

const TOAST_MS = 2600;

const NONE = {
  pending: {
    icon: 'check-circle',
    title: 'All caught up',
    text: 'No customer review is waiting for approval.',
  },
  all: {
    icon: 'message-square',
    title: 'No reviews yet',
    text: 'Reviews customers write on the website appear here.',
  },
} as const;

/** Customers' reviews of products. The web store shows a review only after it was approved here. */
export function ReviewsScreen({ active, onBack }: Props) {
  const [tab, setTab] = useState<ReviewTab>('pending');
  const [search, setSearch] = useState('');
  const [photo, setPhoto] = useState('');
  const [toast, showToast] = usePageToast(TOAST_MS);
  const page = usePageData<ReviewList, ReviewTab>({
    active,
    params: tab,
    read: fetchReviews,
    fallbackError: 'Could not load reviews.',
  });
  // If another tab's reviews fail to load, those of the previous tab must not stay on the screen.
  const list = page.isPreviousData && page.error ? undefined : page.data;
  const { pending = 0, approved = 0 } = page.data ?? {};

  /** Updates the list after a review was approved or deleted, then reloads it. */
  function showDecision({ id, isPending }: StoreReview, isApproved: boolean): void {
    page.change((now) => ({
      reviews: now.reviews
        .filter((review) => review.id !== id || (isApproved && tab !== 'pending'))
        .map((review) => (review.id === id ? { ...review, isPending: false } : review)),
      pending: Math.max(0, now.pending - Number(isPending)),
      approved: Math.max(0, now.approved + Number(isApproved) - Number(!isPending)),
    }));
    void page.reload();
  }

  async function decide(
    review: StoreReview,
    isApproved: boolean,
    request: (review: StoreReview) => Promise<unknown>,
    done: string,
    fallbackMessage: string,
  ): Promise<void> {
    try {
      await request(review);
    } catch (error) {
      haptics.error();
      showToast('error', describeError(error, fallbackMessage));
      // Reload, because the review may be gone: the answer may have been lost, or a colleague has deleted it.
      return page.reload();
    }
    haptics.success();
    showToast('success', done);
    showDecision(review, isApproved);
  }

  const approve = (review: StoreReview): Promise<void> =>
    decide(
      review,
      true,
      approveReview,
      'Approved — now live on the website',
      'Could not approve this review.',
    );
  const remove = (review: StoreReview): Promise<void> =>
    decide(
      review,
      false,
      deleteReview,
      review.isPending ? 'Review rejected' : 'Review removed from the website',
      'Could not delete this review.',
    );

  const none = search
    ? {
        icon: 'search' as const,
        title: 'No matching reviews',
        text: `Nothing here matches "${search.trim()}".`,
      }
    : NONE[tab === 'pending' ? tab : 'all'];

  const found =
    list && searchByWords(list.reviews, search, (one) => [one.product, one.customer, one.words, one.mobile]);
  const cards = found?.map((review) => (
    <ReviewCard key={review.id} review={review} onApprove={approve} onDelete={remove} onPhoto={setPhoto} />
  ));
  const failed = (
    <FailedState
      key="failed"
      title="Could not load reviews"
      message={page.error}
      retryLabel="Try Again"
      onRetry={page.retry}
    />
  );
  const withCount = (name: string, count: number): string => (page.data ? `${name} ${count}` : name);

  return (
    <View style={styles.page}>
      <MoneyHeader
        title="Product Reviews"
        subtitle={pending ? `${pending} waiting for approval` : 'Approve before they show on the website'}
        onBack={onBack}
      />
      <PageList
        {...page.listProps}
        problem={list && page.error && `Showing the last list — ${page.error}`}
        loading="Loading reviews…"
        head={
          <View style={styles.head}>
            <TabPills
              tabs={[
                { key: 'pending', text: withCount('Pending', pending) },
                { key: 'approved', text: withCount('Approved', approved) },
                { key: 'all', text: 'All' },
              ]}
              value={tab}
              onChange={setTab}
            />
            <SearchInput
              value={search}
              onChange={setSearch}
              placeholder="Search product, customer or phone"
            />
          </View>
        }
        items={
          !list && page.error ? [failed] : cards?.length === 0 ? [<EmptyState key="none" {...none} />] : cards
        }
        isPreviousData={page.isPreviousData && !!list}
      />
      {!!photo && (
        <PhotoModal url={photo} label="Customer's photo" closesOnTap onClose={() => setPhoto('')} />
      )}
      {toast}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: SECTION_Y },
});
