import { createStore } from 'zustand';
import { reuseUnchanged } from '../../foundation/data/reuseUnchanged';
import { changeAndVerify } from '../../foundation/requests/changeAndVerify';
import { describeError, isRefusal } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import { pollAdsRun, pollUntil } from '../pollAdsRun';
import { type AdsPicks, confirmCard, getChat, newChat, startPlan } from '../pilotClient';
import { createPlanStore } from '../plan/plans';
import type { AdsCard, AdsChat, AdsMessage, AdsStep } from './studioRecords';
import { clock } from '../../platform/clock';

const POLL_MS = 1300;
/** The AI needs about a minute for a plan. After this many requests no answer is expected any more. */
const MAX_LATE_REQUESTS = 60;

/** The AI's work on the owner's last message. */
type Answering = {
  threadId: number;
  /** The owner's message, with a negative id. It is shown until the thread itself has it. */
  said: AdsMessage;
  /** Id of the thread's last message before `said`; 0 if there was none. */
  after: number;
  isGoingOn: boolean;
  steps: AdsStep[];
};

export type ConfirmQuestion = Extract<AdsCard, { type: 'confirm' }>;

/** The sheet over the chat: the list of threads, the library of reels and products, or a plan. */
type StudioSheet = 'threads' | 'library' | { planId: string };

type StudioState = Omit<AdsChat, 'drafts'> & {
  /** Id of the thread that is being opened; 0 lets the back office choose one, null means none. */
  opening: number | null;
  problem: string;
  text: string;
  picks: AdsPicks;
  answering: Answering | null;
  /** The steps of the AI's work on its answers, by the answer's id. */
  thoughts: Record<number, AdsStep[]>;
  sheet: StudioSheet | null;
};

/** The id of a thread that the back office has yet to create. */
const NEW = -1;
const NO_PICKS: AdsPicks = { mediaIds: [], productIds: [] };

const LOST = 'AI ka jawab abhi tak nahi aaya. Thodi der baad yeh chat phir kholiye.';
const FAILED = 'AI yeh kaam poora nahi kar paya. Dobara likhiye.';

const hasPicks = ({ mediaIds, productIds }: AdsPicks): boolean => mediaIds.length + productIds.length > 0;
/** Whether a thread has a message of the owner that came after the message with this id. */
const hasNewOwnersMessage =
  ({ after }: Pick<Answering, 'after'>) =>
  ({ messages }: Pick<AdsChat, 'messages'>): boolean =>
    messages.some(({ id, isOwners }) => isOwners && id > after);
const isAnswered = ({ messages }: Pick<AdsChat, 'messages'>): boolean => !messages.at(-1)?.isOwners;

/** The state of the chat with the ads AI, as long as its page is open. */
export function createStudio() {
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

  let notifyPilotChanged = (): void => {};
  let hasLeft = false;
  const isLeft = (): boolean => hasLeft;
  const plans = createPlanStore({
    isLeft,
    onPublished() {
      void reloadThread();
      notifyPilotChanged();
    },
  });

  /** Counts the requests, because their answers can come in a different order. */
  let turn = 0;
  /** Number of the request whose messages are shown. Answers to earlier requests are ignored. */
  let shownRequest = 0;

  /** Reads a thread, and shows it if it is still the chosen one. */
  async function read(threadId: number): Promise<AdsChat> {
    const keepPlans = plans.startRequest();
    const request = ++turn;
    const chat = await getChat(threadId);
    keepPlans(Object.values(chat.drafts));
    const { opening, threadId: shown, threads, messages, answering } = now();
    if (threadId === (opening ?? shown) && request > shownRequest) {
      shownRequest = request;
      set({
        threadId: chat.threadId,
        threads: reuseUnchanged(threads, chat.threads),
        messages: reuseUnchanged(messages, chat.messages),
        opening: null,
        answering: answering?.isGoingOn || chat.threadId === shown ? answering : null,
      });
    }
    return chat;
  }

  /** Reloads the shown thread, which may have new messages. */
  const reloadThread = (): Promise<unknown> => read(now().threadId).catch(() => {});

  async function open(threadId: number): Promise<void> {
    set({ opening: threadId, problem: '', sheet: null });
    const chat = await read(threadId);
    if (!isAnswered(chat) && !now().answering) void awaitAnswer(chat.threadId);
  }

  /**
   * Waits for the answer to a message that was sent before the thread was opened. New messages can be sent
   * meanwhile.
   */
  const awaitAnswer = (threadId: number): Promise<unknown> =>
    pollUntil(() => read(threadId), isAnswered, {
      everyMs: POLL_MS,
      maxRequests: MAX_LATE_REQUESTS,
      isLeft: () => hasLeft || now().threadId !== threadId || !!now().answering,
    });

  const showSteps = (steps: AdsStep[]): void =>
    set(({ answering }) => ({ answering: answering && { ...answering, steps } }));

  /** Waits for the AI's answer. Shows the steps if the id of the run is known. */
  async function follow(threadId: number, runId: string): Promise<void> {
    const pollOptions = { everyMs: POLL_MS, isLeft };
    const run = runId ? await pollAdsRun(runId, showSteps, pollOptions) : null;
    // If the run could not be followed to its end, the thread is read only once more.
    const maxRequests = runId && !run ? 1 : undefined;
    const isOver = (chat: AdsChat): boolean => !!runId || isAnswered(chat);
    const chat = await pollUntil(() => read(threadId), isOver, { ...pollOptions, maxRequests });
    if (isLeft()) return;

    const isLost = !chat || !(run || isAnswered(chat));
    const hasFailed = isLost || run?.status === 'failed';
    set(({ answering, thoughts, problem, sheet, threadId: shown, opening }) => {
      const isHere = shown === threadId && opening === null;
      return {
        answering: hasFailed && answering ? { ...answering, isGoingOn: false } : null,
        thoughts: run?.messageId ? { ...thoughts, [run.messageId]: answering?.steps ?? [] } : thoughts,
        problem: isLost ? LOST : hasFailed && !run?.messageId ? FAILED : problem,
        // The new plan only opens if its thread is shown, and no other sheet is open.
        sheet: sheet ?? (isHere && run?.draftId ? { planId: run.draftId } : null),
      };
    });
    if (hasFailed) haptics.error();
    else haptics.success();
    notifyPilotChanged();
  }

  return {
    store,
    plans,

    /** Call this when the page opens. Returns the function to call when the page closes. */
    start(onPilotChanged: () => void): () => void {
      hasLeft = false;
      notifyPilotChanged = onPilotChanged;
      return () => {
        hasLeft = true;
      };
    },

    /** Opens the thread that the back office chooses. Throws if it cannot be read. */
    openFirst: (): Promise<void> => open(0),

    openThread: (threadId: number): Promise<void> =>
      open(threadId).catch((error: unknown) => {
        if (now().opening === threadId)
          set({ opening: null, problem: describeError(error, 'Could not open the chat.') });
      }),

    async startThread(): Promise<void> {
      if (now().answering?.isGoingOn) return;
      set({ opening: NEW, problem: '' });
      try {
        const threadId = await newChat();
        if (now().opening !== NEW) return;
        shownRequest = ++turn;
        set({ threadId, messages: [], opening: null, answering: null });
      } catch (error) {
        if (now().opening !== NEW) return;
        set({ opening: null, problem: describeError(error, 'Could not start a new chat.') });
      }
    },

    /** Sends a text to the AI, with the picked reels and products. */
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
        // If no answer came, the AI may still have got the message.
        const hasArrived =
          !isRefusal(error) && (await read(threadId).then(hasNewOwnersMessage({ after }), () => false));
        if (!hasArrived) {
          set((state) => ({
            answering: null,
            problem: describeError(error, 'Could not start.'),
            text: state.text ? `${text}\n${state.text}` : text,
          }));
          return;
        }
      }
      set((state) => ({ picks: state.picks === picks ? NO_PICKS : state.picks }));
      await follow(threadId, runId);
    },

    /** Confirms the question on a card. */
    async confirm(
      messageId: number,
      { action, monthly }: ConfirmQuestion,
      onNoAnswer: () => void,
    ): Promise<void> {
      const { threadId } = now();
      const isDone = ({ messages }: AdsChat): boolean =>
        messages.some(
          ({ id, cards }) =>
            id === messageId &&
            // A message can ask two questions.
            cards.some(
              (card) =>
                card.type === 'confirm' && card.action === action && card.monthly === monthly && card.done,
            ),
        );
      await changeAndVerify(
        () => confirmCard(messageId, action, action === 'set_budget' ? monthly : undefined),
        async () => isDone(await read(threadId)),
        onNoAnswer,
      );
      void reloadThread();
      notifyPilotChanged();
    },

    type: (text: string): void => set({ text }),
    pick: (picks: AdsPicks): void => set({ picks }),
    show: (sheet: StudioSheet | null): void => set({ sheet }),
    openPlan(planId: string): void {
      plans.resumeFollowing(planId);
      set({ sheet: { planId } });
    },
  };
}

export type Studio = ReturnType<typeof createStudio>;

/** The messages of the shown thread, including the owner's newest one, which the thread may not have yet. */
export const shownMessages = ({
  threadId,
  messages,
  answering,
}: Pick<StudioState, 'threadId' | 'messages' | 'answering'>): AdsMessage[] =>
  answering?.threadId === threadId && !hasNewOwnersMessage(answering)({ messages })
    ? [...messages, answering.said]
    : messages;
