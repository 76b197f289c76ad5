import { createStore } from 'zustand';
import { isJsonEqual } from '../../foundation/records/isJsonEqual';
import { createMutex } from '../../foundation/turns/createMutex';
import { changeAndVerify } from '../../foundation/requests/changeAndVerify';
import { describeError, isRefusal } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import { pollAdsRun, pollUntil } from '../pollAdsRun';
import { discardDraft, type DraftChange, editDraft, getDraft, publishDraft } from '../pilotClient';
import type { AdsStep } from '../studio/studioRecords';
import { NO_ANSWER_TEXT } from '../useAdChanges';
import type { AdsDraft } from './planRecords';
import { isDraftChangeApplied, isPlanEditable } from './planRules';

const POLL_MS = 1500;

/**
 * What the owner agrees to by publishing a plan. Not the URLs of its pictures, because Instagram's can be different in
 * each answer.
 */
const termsOf = ({ spec }: AdsDraft) => ({
  ...spec,
  ads: spec.ads.map(({ image: _image, videoUrl: _videoUrl, ...ad }) => ad),
});

export type PublishProgress = { isGoingOn: boolean; steps: AdsStep[]; problem: string };
const IDLE: PublishProgress = { isGoingOn: false, steps: [], problem: '' };

type PlansState = {
  plans: Record<string, AdsDraft>;
  publishing: Record<string, PublishProgress>;
};

type PlanStoreOptions = {
  /** Returns true once the page was left. */
  isLeft: () => boolean;
  /** Called when publishing has ended, whether it worked or not. */
  onPublished: () => void;
};

/**
 * Holds the campaign plans of a page. Publishing is followed here and not in the plan's sheet, because the
 * sheet can be closed while money is being spent.
 */
export function createPlanStore({ isLeft, onPublished }: PlanStoreOptions) {
  const store = createStore<PlansState>(() => ({ plans: {}, publishing: {} }));
  const { getState: now, setState: set } = store;
  const planOf = (id: string): AdsDraft => now().plans[id]!;
  const publishingOf = (id: string): PublishProgress => now().publishing[id] ?? IDLE;
  const setPublishing = (id: string, part: Partial<PublishProgress>): void =>
    set(({ publishing }) => ({ publishing: { ...publishing, [id]: { ...publishingOf(id), ...part } } }));

  let turn = 0;
  /** The value of `turn` when each plan was last updated. */
  const updatedAt = new Map<string, number>();
  const queue = createMutex();

  function put(plan: AdsDraft): void {
    updatedAt.set(plan.id, ++turn);
    set(({ plans }) => ({ plans: { ...plans, [plan.id]: plan } }));
  }

  /**
   * Call this before requesting plans, and pass the answer to the function that it returns. Plans that were updated
   * in between are skipped, because the answer has an older state of them.
   */
  function startRequest(): (found: AdsDraft[]) => void {
    const asked = ++turn;
    return (found) => {
      for (const plan of found) {
        if ((updatedAt.get(plan.id) ?? 0) > asked || publishingOf(plan.id).isGoingOn) continue;
        put(plan);
        if (plan.status === 'publishing') void follow(plan.id);
      }
    };
  }

  async function read(id: string): Promise<AdsDraft> {
    const keep = startRequest();
    const plan = await getDraft(id);
    keep([plan]);
    return plan;
  }

  /** Follows publishing to its end. Shows the steps if the id of the run is known. */
  async function follow(id: string, runId = ''): Promise<void> {
    setPublishing(id, { isGoingOn: true });
    const pollOptions = { everyMs: POLL_MS, isLeft };
    const run = runId ? await pollAdsRun(runId, (steps) => setPublishing(id, { steps }), pollOptions) : null;
    // If the run could not be followed to its end, the plan is read only once more.
    const maxRequests = runId && !run ? 1 : undefined;
    const hasEnded = ({ status }: AdsDraft): boolean => status !== 'publishing';
    const plan = await pollUntil(() => getDraft(id), hasEnded, { ...pollOptions, maxRequests });
    if (isLeft()) return;
    if (!plan) {
      const problem = 'Abhi tak pata nahi chala ki ads live hui ya nahi. Thodi der baad phir dekhiye.';
      setPublishing(id, { isGoingOn: false, problem });
      return;
    }
    setPublishing(id, { isGoingOn: false, problem: '' });
    put(plan);
    if (plan.status === 'published') haptics.success();
    else haptics.error();
    onPublished();
  }

  /**
   * Publishes a plan. Throws if it has changed since the owner saw it, and returns null if it was published
   * already.
   */
  async function start(id: string, seen: AdsDraft): Promise<{ runId: string; failure?: unknown } | null> {
    await read(id);
    const plan = planOf(id);
    if (!isPlanEditable(plan)) return null;
    if (!isJsonEqual(termsOf(plan), termsOf(seen)))
      throw new Error('Plan badal gaya hai. Dekh kar phir Publish kijiye.');
    setPublishing(id, { isGoingOn: true, steps: [], problem: '' });
    put({ ...plan, status: 'publishing', error: '' });
    return publishDraft(id).then(
      (runId) => ({ runId }),
      (failure: unknown) => ({ runId: '', failure }),
    );
  }

  return {
    store,
    startRequest,

    /** Follows publishing again if its end is not known yet. */
    resumeFollowing(id: string): void {
      if (planOf(id).status === 'publishing' && !publishingOf(id).isGoingOn) void follow(id);
    },

    edit: (id: string, change: DraftChange): Promise<void> =>
      queue(() =>
        changeAndVerify(
          async () => put(await editDraft(id, change)),
          async () => isDraftChangeApplied(await read(id), change),
        ),
      ),

    async discard(id: string): Promise<void> {
      await changeAndVerify(
        () => discardDraft(id),
        async () => (await read(id)).status === 'discarded',
      );
      put({ ...planOf(id), status: 'discarded' });
    },

    /**
     * Publishing spends money, so it is requested only once. If the request fails, the plan cannot be published
     * again before its status is known. This also applies after a refusal, because some phones send a request twice
     * if its answer is lost, and the second request is refused.
     */
    async publish(id: string): Promise<void> {
      const seen = planOf(id);
      try {
        const begun = await queue(() => start(id, seen));
        if (!begun) return;
        if (begun.failure && !isRefusal(begun.failure)) setPublishing(id, { problem: NO_ANSWER_TEXT });
        await follow(id, begun.runId);
        if (begun.failure && isPlanEditable(planOf(id))) throw begun.failure;
      } catch (error) {
        setPublishing(id, { problem: describeError(error, 'Could not do that.') });
      }
    },
  };
}

export type Plans = ReturnType<typeof createPlanStore>;
