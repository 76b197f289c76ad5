import { Refusal, requirePermission } from '../refusal.ts';
import type { ReviewRow } from '../reviews.ts';
import type { Actions, Call } from '../server.ts';

function requireReview({ shop, fields }: Call): ReviewRow {
  const review = shop.reviews.find(({ id }) => id === Number(fields.review_id));
  if (!review) throw new Refusal('Somebody has deleted this review meanwhile.');
  return review;
}

export const reviews: Actions = {
  kq_get_reviews: (call) => {
    requirePermission('page_products', call);
    const { shop, fields } = call;
    const having = (wanted: string): ReviewRow[] => shop.reviews.filter(({ status }) => status === wanted);
    return {
      reviews: fields.status === 'all' ? shop.reviews : having(fields.status ?? ''),
      pending_count: having('pending').length,
      approved_count: having('approved').length,
    };
  },
  kq_approve_review: (call) => {
    requirePermission('page_products', call);
    requireReview(call).status = 'approved';
  },
  kq_delete_review: (call) => {
    requirePermission('page_products', call);
    const gone = requireReview(call);
    call.shop.reviews = call.shop.reviews.filter((review) => review !== gone);
  },
};
