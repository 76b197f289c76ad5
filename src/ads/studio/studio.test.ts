import { isAppBusy } from '../../../tests/phoneFetch';
import { until } from '../../../tests/until';
import { keepToken } from '../../foundation/session/token';
import { haptics } from '../../platform/haptics';
import { publishDraft } from '../pilotClient';
import { NO_ANSWER_TEXT } from '../useAdChanges';
import { createStudio, shownMessages, type Studio } from './studio';

let studio: Studio;
let leave: () => void;
const onPilotChanged = jest.fn();

const now = () => studio.store.getState();
const said = (): string[] => shownMessages(now()).map(({ text }) => text);
const asked = (path: string): number => office.requests.filter((one) => one.includes(path)).length;
const open = async (): Promise<void> => {
  studio = createStudio();
  leave = studio.start(onPilotChanged);
  await studio.openFirst();
};

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  office.shop.adsStudio.stepMs = 0;
  jest.spyOn(haptics, 'success');
  jest.spyOn(haptics, 'error');
  await open();
});
afterEach(() => {
  leave();
  jest.restoreAllMocks();
  onPilotChanged.mockClear();
});

describe('the ads AI', () => {
  test('works on the text and the picks, and opens its plan', async () => {
    studio.pick({ mediaIds: [], productIds: [126] });
    studio.type(' Jalebi ki ads ');
    const release = office.faults.hold('/pilot/steps', 1);
    const sending = studio.send(now().text);
    expect(now().text).toBe('');
    expect(said().at(-1)).toBe('Jalebi ki ads');
    await until(() => asked('/pilot/steps') === 1);
    release();
    await sending;

    expect(said().slice(-2)).toEqual(['Jalebi ki ads', '1 ads taiyaar hain. Dekh kar Publish kijiye.']);
    const answer = now().messages.at(-1)!;
    expect(now().thoughts[answer.id]).toHaveLength(6);
    const [card] = answer.cards;
    expect(card?.type === 'draft' && now().sheet).toEqual({ planId: card?.type === 'draft' && card.draftId });
    expect(now().picks.productIds).toEqual([]);
    expect(haptics.success).toHaveBeenCalledTimes(1);
    expect(onPilotChanged).toHaveBeenCalledTimes(1);
  });

  test('does not switch back from another chat, and works on one message at a time', async () => {
    const first = now().threadId;
    await studio.startThread();
    const release = office.faults.hold('/pilot/steps', 1);
    const sending = studio.send('Ladoo ki ads');
    await until(() => asked('/pilot/steps') === 1);
    await studio.openThread(first);
    expect(said()).not.toContain('Ladoo ki ads');
    await studio.send('Barfi ki ads');
    release();
    await sending;
    expect(now()).toMatchObject({ threadId: first, sheet: null, answering: null });
    expect(asked('/pilot/plan')).toBe(1);

    await studio.openThread(now().threads[0]!.id);
    expect(said()[0]).toBe('Ladoo ki ads');
    expect(said()).toHaveLength(2);
  });

  test('keeps its steps visible after a failure, and can be asked again', async () => {
    const release = office.faults.hold('/pilot/steps', 1);
    const sending = studio.send('Ladoo ki ads');
    await until(() => asked('/pilot/steps') === 1);
    office.shop.adsStudio.runs[0]!.finish = () => ({ status: 'failed' });
    release();
    await sending;
    expect(now().answering).toMatchObject({ isGoingOn: false, steps: { length: 6 } });
    expect(said().filter((text) => text === 'Ladoo ki ads')).toHaveLength(1);
    expect(haptics.success).not.toHaveBeenCalled();
    await studio.send('Barfi ki ads');
    expect(now().answering).toBeNull();
  });

  test('is not polled for ever, and its last answer is shown', async () => {
    jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask', 'Date'] });
    office.faults.add({ kind: 'drop', on: '/pilot/steps' });
    const sending = studio.send('Ladoo ki ads');
    while (now().answering?.isGoingOn) {
      await jest.advanceTimersByTimeAsync(1300);
      while (isAppBusy()) await new Promise(setImmediate);
    }
    jest.useRealTimers();
    await sending;
    expect(asked('/pilot/steps')).toBe(300);
    expect(said().slice(-2)).toEqual(['Ladoo ki ads', '3 ads taiyaar hain. Dekh kar Publish kijiye.']);
    expect(now().problem).toBe('');
  });

  test('is not asked again after a lost answer', async () => {
    office.faults.add({ kind: 'lose', on: '/pilot/plan', times: 1 });
    await studio.send('Ladoo ki ads');
    expect(said().slice(-2)).toEqual(['Ladoo ki ads', '3 ads taiyaar hain. Dekh kar Publish kijiye.']);
    expect(now()).toMatchObject({ text: '', problem: '', answering: null });
  });

  test('shows its answer after the page was left and opened again', async () => {
    office.shop.adsStudio.stepMs = 3_600_000;
    void studio.send('Ladoo ki ads');
    await until(() => asked('/pilot/steps') === 1);
    leave();
    await open();
    expect(said().at(-1)).toBe('Ladoo ki ads');
    office.shop.adsStudio.stepMs = 0;
    await until(() => said().at(-1) === '3 ads taiyaar hain. Dekh kar Publish kijiye.');
  });

  test.each([
    ['a refusal', { kind: 'refuse', error: 'The AI is busy.' }, 'The AI is busy.'],
    ['a page instead of an answer', { kind: 'text', text: '<html>Wi-Fi</html>' }, 'Could not start.'],
  ] as const)('restores the typed text after %s', async (_, fault, problem) => {
    office.faults.add({ ...fault, on: '/pilot/plan', times: 1 });
    const before = said();
    await studio.send(' Ladoo ki ads');
    expect(now()).toMatchObject({ text: ' Ladoo ki ads', problem, answering: null });
    expect(said()).toEqual(before);
  });
});

test('the shop’s first chat is started when the page opens', async () => {
  leave();
  office.faults.add({ kind: 'text', text: '{"threadId":null,"threads":[]}', on: '/pilot/chat', times: 1 });
  await open();
  expect(now().threadId).toBe(office.shop.adsStudio.threads[0]!.id);
  expect(said()).toEqual([]);
});

test('a chat that cannot be opened leaves the shown one as it is', async () => {
  const before = said();
  await studio.openThread(999);
  expect(now()).toMatchObject({ opening: null, problem: 'This chat is no longer there.' });
  expect(said()).toEqual(before);
});

test.each([
  { type: 'confirm', action: 'pause_all', monthly: 0, done: false },
  { type: 'confirm', action: 'set_budget', monthly: 30_000, done: false },
] as const)('of two questions in one message, only the confirmed one counts as done', async (question) => {
  office.shop.adsStudio.threads[0]!.messages.push({
    id: 90,
    role: 'ai',
    text: '',
    cards: [{ type: 'confirm', action: 'set_budget', monthly: 20_000, done: true }, question],
    created_at: '',
  });
  office.faults.add({ kind: 'drop', on: '/chat/confirm', times: 1 });
  await expect(studio.confirm(90, question, jest.fn())).rejects.toThrow('Network error');
});

describe('a plan', () => {
  const plan = () => Object.values(studio.plans.store.getState().plans)[0]!;
  const publishing = () => studio.plans.store.getState().publishing[plan().id];
  const running = (): number => office.shop.ads.campaigns.length;

  test.each([
    ['a good line', null],
    ['a lost answer', { kind: 'lose', on: '/publish', times: 1 }],
  ] as const)('is published once over %s, even if requested twice', async (_, fault) => {
    const before = running();
    // Instagram gives its pictures new URLs now and then.
    office.shop.adsStudio.drafts[0]!.spec.ads[0]!.image = 'https://pictures.example/1.jpg?signature=2';
    if (fault) office.faults.add(fault);
    const told = new Set<string | undefined>();
    studio.plans.store.subscribe(() => told.add(publishing()?.problem));
    await Promise.all([studio.plans.publish(plan().id), studio.plans.publish(plan().id)]);
    expect(told.has(NO_ANSWER_TEXT)).toBe(!!fault);
    expect(plan().status).toBe('published');
    expect(publishing()).toMatchObject({ isGoingOn: false, problem: '' });
    expect(running()).toBe(before + 1);
    expect(asked('/publish')).toBe(1);
    expect(haptics.success).toHaveBeenCalledTimes(1);
  });

  test.each([
    ['a refusal', { kind: 'refuse', error: 'Meta is away.' }, 'Meta is away.'],
    ['a page instead of an answer', { kind: 'text', text: '<html>Wi-Fi</html>' }, 'Could not do that.'],
    ['no line', { kind: 'drop' }, 'Network error. Check your connection.'],
  ] as const)('can be published again after %s', async (_, fault, problem) => {
    office.faults.add({ ...fault, on: '/publish', times: 1 });
    await studio.plans.publish(plan().id);
    expect(plan().status).toBe('draft');
    expect(publishing()).toMatchObject({ isGoingOn: false, problem });
    await studio.plans.publish(plan().id);
    expect(plan().status).toBe('published');
  });

  test('shows why the ad platforms refused it', async () => {
    office.shop.ads.monthly = 100;
    await studio.plans.publish(plan().id);
    expect(plan()).toMatchObject({ status: 'failed', error: 'Is mahine ke budget mein jagah nahi hai.' });
    expect(haptics.error).toHaveBeenCalledTimes(1);
  });

  test('is not published if its budget has changed unseen', async () => {
    office.faults.add({ kind: 'lose', on: '/pilot/drafts/', times: 1 });
    office.faults.add({ kind: 'refuse', error: 'Not now', on: '/pilot/drafts/', times: 1 });
    await expect(studio.plans.edit(plan().id, { dailyBudget: 3000 })).rejects.toThrow('Network error');
    expect(plan().spec.dailyBudget).toBe(300);
    await studio.plans.publish(plan().id);
    expect(publishing()?.problem).toMatch(/^Plan badal gaya hai/);
    expect(plan()).toMatchObject({ status: 'draft', spec: { dailyBudget: 3000 } });
    await studio.plans.publish(plan().id);
    expect(plan().status).toBe('published');
  });

  test('is followed to its end if it is being published when the page opens', async () => {
    leave();
    office.shop.adsStudio.stepMs = 3_600_000;
    await publishDraft(plan().id);
    await open();
    expect(plan().status).toBe('publishing');
    office.shop.adsStudio.stepMs = 0;
    await until(() => plan().status === 'published');
  });

  test('keeps a change when an older answer arrives late', async () => {
    const release = office.faults.hold('/pilot/chat', 1);
    const opening = studio.openThread(now().threadId);
    await until(() => asked('/pilot/chat') === 2);
    await studio.plans.edit(plan().id, { dailyBudget: 250 });
    // The older state, from before the change.
    office.shop.adsStudio.drafts[0]!.spec.dailyBudget = 300;
    release();
    await opening;
    expect(plan().spec.dailyBudget).toBe(250);
  });
});
