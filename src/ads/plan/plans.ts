import { createStore } from 'zustand';
import { isSame } from '../../foundation/records/isSame';
import { inTurn } from '../../foundation/turns/inTurn';
import { carriedOut } from '../../foundation/requests/carriedOut';
import { isRefusal, reasonOf } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import { followRun, lookUntil } from '../followRun';
import { discardDraft, type DraftChange, editDraft, getDraft, publishDraft } from '../pilotClient';
import type { AdsStep } from '../studio/studioRecords';
import { SILENCE } from '../useAdWork';
import type { AdsDraft } from './planRecords';
import { hasChange, isOpenPlan } from './planRules';

const LOOK_MS = 1500;

/** How far a plan has come on its way to Meta and Google. */
export type Publishing = { isGoingOn: boolean; steps: AdsStep[]; problem: string };
const IDLE: Publishing = { isGoingOn: false, steps: [], problem: '' };

type PlansState = {
  plans: Record<string, AdsDraft>;
  publishing: Record<string, Publishing>;
};

type Opening = {
  /** Nobody looks at them any more. */
  isLeft: () => boolean;
  /** Hears that a publish has ended, well or badly. */
  onPublished: () => void;
};

/**
 * The campaign plans that a page knows. A publish is followed here and not by the plan's sheet, which may be
 * closed while money is being spent.
 */
export function openPlans({ isLeft, onPublished }: Opening) {
  const store = createStore<PlansState>(() => ({ plans: {}, publishing: {} }));
  const { getState: now, setState: set } = store;
  const planOf = (id: string): AdsDraft => now().plans[id]!;
  const publishingOf = (id: string): Publishing => now().publishing[id] ?? IDLE;
  const note = (id: string, part: Partial<Publishing>): void =>
    set(({ publishing }) => ({ publishing: { ...publishing, [id]: { ...publishingOf(id), ...part } } }));

  let turn = 0;
  /** When each plan was last heard of. */
  const heard = new Map<string, number>();
  const next = inTurn();

  function put(plan: AdsDraft): void {
    heard.set(plan.id, ++turn);
    set(({ plans }) => ({ plans: { ...plans, [plan.id]: plan } }));
  }

  /** To be called before plans are asked for: what is heard of one meanwhile is newer than the answer. */
  function ask(): (found: AdsDraft[]) => void {
    const asked = ++turn;
    return (found) => {
      for (const plan of found) {
        if ((heard.get(plan.id) ?? 0) > asked || publishingOf(plan.id).isGoingOn) continue;
        put(plan);
        if (plan.status === 'publishing') void follow(plan.id);
      }
    };
  }

  async function read(id: string): Promise<AdsDraft> {
    const keep = ask();
    const plan = await getDraft(id);
    keep([plan]);
    return plan;
  }

  /** Sees a publish through to its end; step by step, where it is known which run it is. */
  async function follow(id: string, runId = ''): Promise<void> {
    note(id, { isGoingOn: true });
    const looking = { everyMs: LOOK_MS, isLeft };
    const run = runId ? await followRun(runId, (steps) => note(id, { steps }), looking) : null;
    const most = runId && !run ? 1 : undefined;
    const hasEnded = ({ status }: AdsDraft): boolean => status !== 'publishing';
    const plan = await lookUntil(() => getDraft(id), hasEnded, { ...looking, most });
    if (isLeft()) return;
    if (!plan) {
      const problem = 'Abhi tak pata nahi chala ki ads live hui ya nahi. Thodi der baad phir dekhiye.';
      note(id, { isGoingOn: false, problem });
      return;
    }
    note(id, { isGoingOn: false, problem: '' });
    put(plan);
    if (plan.status === 'published') haptics.success();
    else haptics.error();
    onPublished();
  }

  /** Sends a plan off, unless it is another one by now than somebody saw. Null where it was sent before. */
  async function start(id: string, seen: AdsDraft): Promise<{ runId: string; failure?: unknown } | null> {
    await read(id);
    const plan = planOf(id);
    if (!isOpenPlan(plan)) return null;
    if (!isSame(plan.spec, seen.spec)) throw new Error('Plan badal gaya hai. Dekh kar phir Publish kijiye.');
    note(id, { isGoingOn: true, steps: [], problem: '' });
    put({ ...plan, status: 'publishing', error: '' });
    return publishDraft(id).then(
      (runId) => ({ runId }),
      (failure: unknown) => ({ runId: '', failure }),
    );
  }

  return {
    store,
    ask,

    /** Goes on looking where nobody learned how a publish has ended. */
    lookAgain(id: string): void {
      if (planOf(id).status === 'publishing' && !publishingOf(id).isGoingOn) void follow(id);
    },

    edit: (id: string, change: DraftChange): Promise<void> =>
      next(() =>
        carriedOut(
          async () => put(await editDraft(id, change)),
          async () => hasChange(await read(id), change),
        ),
      ),

    async discard(id: string): Promise<void> {
      await carriedOut(
        () => discardDraft(id),
        async () => (await read(id)).status === 'discarded',
      );
      put({ ...planOf(id), status: 'discarded' });
    },

    /**
     * Spends money, so it is sent once: without a run to follow, the plan itself tells what has become of it before
     * it can be published again. Even after a refusal, as some phones send a request twice when its answer is lost.
     */
    async publish(id: string): Promise<void> {
      const seen = planOf(id);
      try {
        const begun = await next(() => start(id, seen));
        if (!begun) return;
        if (begun.failure && !isRefusal(begun.failure)) note(id, { problem: SILENCE });
        await follow(id, begun.runId);
        if (begun.failure && isOpenPlan(planOf(id))) throw begun.failure;
      } catch (error) {
        note(id, { problem: reasonOf(error, 'Could not do that.') });
      }
    },
  };
}

export type Plans = ReturnType<typeof openPlans>;
