import { createStore } from 'zustand';
import { keepSame } from '../../foundation/data/keepSame';
import { carriedOut } from '../../foundation/requests/carriedOut';
import { isRefusal, reasonOf } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import { followRun, lookUntil } from '../followRun';
import { type AdsPicks, confirmCard, getChat, newChat, startPlan } from '../pilotClient';
import { openPlans } from '../plan/plans';
import type { AdsCard, AdsChat, AdsMessage, AdsStep } from './studioRecords';
import { clock } from '../../platform/clock';

const LOOK_MS = 1300;
/** A plan takes the AI a minute: what has no answer by then gets none. */
const MOST_LATE_LOOKS = 60;

/** The AI at work on what the owner has written. */
type Answering = {
  threadId: number;
  /** The owner's words, until the thread itself has them. */
  said: AdsMessage;
  /** The message before them. */
  after: number;
  isGoingOn: boolean;
  steps: AdsStep[];
};

export type Question = Extract<AdsCard, { type: 'confirm' }>;

/** What stands over the chat: the list of threads, what can be picked, or a plan. */
type StudioSheet = 'threads' | 'library' | { planId: string };

type StudioState = Omit<AdsChat, 'drafts'> & {
  /** The thread that is being opened: 0 for the one that the back office chooses, null for none. */
  opening: number | null;
  problem: string;
  text: string;
  picks: AdsPicks;
  answering: Answering | null;
  /** What the AI has done for its answers, by their messages. */
  thoughts: Record<number, AdsStep[]>;
  sheet: StudioSheet | null;
};

/** Stands for a thread that the back office has yet to make. */
const NEW = -1;
const NO_PICKS: AdsPicks = { mediaIds: [], productIds: [] };

const LOST = 'AI ka jawab abhi tak nahi aaya. Thodi der baad yeh chat phir kholiye.';
const FAILED = 'AI yeh kaam poora nahi kar paya. Dobara likhiye.';

const hasPicks = ({ mediaIds, productIds }: AdsPicks): boolean => mediaIds.length + productIds.length > 0;
/** Whether the owner's words have arrived that were written after a message. */
const holds =
  ({ after }: Pick<Answering, 'after'>) =>
  ({ messages }: Pick<AdsChat, 'messages'>): boolean =>
    messages.some(({ id, isOwners }) => isOwners && id > after);
const isAnswered = ({ messages }: Pick<AdsChat, 'messages'>): boolean => !messages.at(-1)?.isOwners;

/** The owner's talk with the ads AI, as long as the page is there. */
export function openStudio() {
  const store = createStore<StudioState>(() => ({
    threadId: 0,
    threads: [],
    messages: [],
    opening: 0,
    problem: '',
    text: '',
    picks: NO_PICKS,
    answering: null,
    thoughts: {},
    sheet: null,
  }));
  const { getState: now, setState: set } = store;

  let tellPilot = (): void => {};
  let hasLeft = false;
  const isLeft = (): boolean => hasLeft;
  const plans = openPlans({
    isLeft,
    onPublished() {
      void look();
      tellPilot();
    },
  });

  let turn = 0;
  /** When the messages that are shown were asked for. */
  let shownSince = 0;

  /** Reads a thread, and shows it if it is the one that somebody wants to see. */
  async function read(threadId: number): Promise<AdsChat> {
    const keepPlans = plans.ask();
    const asked = ++turn;
    const chat = await getChat(threadId);
    keepPlans(Object.values(chat.drafts));
    const { opening, threadId: shown, threads, messages, answering } = now();
    if (threadId === (opening ?? shown) && asked > shownSince) {
      shownSince = asked;
      set({
        threadId: chat.threadId,
        threads: keepSame(threads, chat.threads),
        messages: keepSame(messages, chat.messages),
        opening: null,
        answering: answering?.isGoingOn || chat.threadId === shown ? answering : null,
      });
    }
    return chat;
  }

  /** Something may have been said in the thread that is shown. */
  const look = (): Promise<unknown> => read(now().threadId).catch(() => {});

  async function open(threadId: number): Promise<void> {
    set({ opening: threadId, problem: '', sheet: null });
    const chat = await read(threadId);
    if (!isAnswered(chat) && !now().answering) void awaitAnswer(chat.threadId);
  }

  /** The AI may still be at work on what was asked before the page was left. If not, nobody is kept from asking. */
  const awaitAnswer = (threadId: number): Promise<unknown> =>
    lookUntil(() => read(threadId), isAnswered, {
      everyMs: LOOK_MS,
      most: MOST_LATE_LOOKS,
      isLeft: () => hasLeft || now().threadId !== threadId || !!now().answering,
    });

  const showSteps = (steps: AdsStep[]): void =>
    set(({ answering }) => ({ answering: answering && { ...answering, steps } }));

  /** Waits for the AI's answer; step by step, where it is known which run it comes from. */
  async function follow(threadId: number, runId: string): Promise<void> {
    const looking = { everyMs: LOOK_MS, isLeft };
    const run = runId ? await followRun(runId, showSteps, looking) : null;
    const most = runId && !run ? 1 : undefined;
    const isOver = (chat: AdsChat): boolean => !!runId || isAnswered(chat);
    const chat = await lookUntil(() => read(threadId), isOver, { ...looking, most });
    if (isLeft()) return;

    const isLost = !chat || !(run || isAnswered(chat));
    const hasFailed = isLost || run?.status === 'failed';
    set(({ answering, thoughts, problem, sheet, threadId: shown, opening }) => {
      const isHere = shown === threadId && opening === null;
      return {
        answering: hasFailed && answering ? { ...answering, isGoingOn: false } : null,
        thoughts: run?.messageId ? { ...thoughts, [run.messageId]: answering?.steps ?? [] } : thoughts,
        problem: isLost ? LOST : hasFailed && !run?.messageId ? FAILED : problem,
        // Whoever reads something else is left there.
        sheet: sheet ?? (isHere && run?.draftId ? { planId: run.draftId } : null),
      };
    });
    if (hasFailed) haptics.error();
    else haptics.success();
    tellPilot();
  }

  return {
    store,
    plans,

    /** Answers the end. */
    start(onPilotChanged: () => void): () => void {
      hasLeft = false;
      tellPilot = onPilotChanged;
      return () => {
        hasLeft = true;
      };
    },

    /** Opens the thread that the back office chooses. Fails when there is none to see. */
    openFirst: (): Promise<void> => open(0),

    openThread: (threadId: number): Promise<void> =>
      open(threadId).catch((error: unknown) => {
        if (now().opening === threadId)
          set({ opening: null, problem: reasonOf(error, 'Could not open the chat.') });
      }),

    async startThread(): Promise<void> {
      if (now().answering?.isGoingOn) return;
      set({ opening: NEW, problem: '' });
      try {
        const threadId = await newChat();
        if (now().opening !== NEW) return;
        shownSince = ++turn;
        set({ threadId, messages: [], opening: null, answering: null });
      } catch (error) {
        if (now().opening !== NEW) return;
        set({ opening: null, problem: reasonOf(error, 'Could not start a new chat.') });
      }
    },

    /** Puts the AI to work on a text and on what was picked. */
    async send(text: string): Promise<void> {
      const { threadId, messages, opening, picks, answering } = now();
      const words = text.trim();
      if (!threadId || opening !== null || answering?.isGoingOn || !(words || hasPicks(picks))) return;
      const after = messages.at(-1)?.id ?? 0;
      const said = {
        id: -clock.now(),
        isOwners: true,
        text: words || 'Meri chuni hui reels/products se ads banao',
        cards: [],
      };
      set((state) => ({
        answering: { threadId, said, after, isGoingOn: true, steps: [] },
        problem: '',
        text: state.text === text ? '' : state.text,
      }));
      let runId = '';
      try {
        runId = await startPlan(words, threadId, picks);
      } catch (error) {
        // Without an answer the AI may be at work all the same.
        const hasArrived = !isRefusal(error) && (await read(threadId).then(holds({ after }), () => false));
        if (!hasArrived) {
          set((state) => ({
            answering: null,
            problem: reasonOf(error, 'Could not start.'),
            text: state.text ? `${text}\n${state.text}` : text,
          }));
          return;
        }
      }
      set((state) => ({ picks: state.picks === picks ? NO_PICKS : state.picks }));
      await follow(threadId, runId);
    },

    /** Carries out what a card asks. */
    async confirm(messageId: number, { action, monthly }: Question, onSilence: () => void): Promise<void> {
      const { threadId } = now();
      const isDone = ({ messages }: AdsChat): boolean =>
        messages.some(
          ({ id, cards }) => id === messageId && cards.some((card) => 'done' in card && card.done),
        );
      await carriedOut(
        () => confirmCard(messageId, action, action === 'set_budget' ? monthly : undefined),
        async () => isDone(await read(threadId)),
        onSilence,
      );
      void look();
      tellPilot();
    },

    type: (text: string): void => set({ text }),
    pick: (picks: AdsPicks): void => set({ picks }),
    show: (sheet: StudioSheet | null): void => set({ sheet }),
    openPlan(planId: string): void {
      plans.lookAgain(planId);
      set({ sheet: { planId } });
    },
  };
}

export type Studio = ReturnType<typeof openStudio>;

/** What stands in the thread that is shown, the owner's newest words included. */
export const messagesIn = ({
  threadId,
  messages,
  answering,
}: Pick<StudioState, 'threadId' | 'messages' | 'answering'>): AdsMessage[] =>
  answering?.threadId === threadId && !holds(answering)({ messages })
    ? [...messages, answering.said]
    : messages;
