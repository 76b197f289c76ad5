import { asNewRecord } from '../foundation/forms/latest';
import { netStatus } from '../foundation/requests/netStatus';
import { keepToken } from '../foundation/session/token';
import {
  campaignAction,
  checkNow,
  confirmCard,
  deleteCampaign,
  editDraft,
  getChat,
  getDraft,
  getLibrary,
  getPilotState,
  getSnapshot,
  getSteps,
  ideaAction,
  metaPreview,
  newChat,
  publishDraft,
  savePilot,
  searchPlaces,
  startPlan,
  updateNode,
} from './pilotClient';

beforeEach(() => keepToken(office.tokenFor(1)));

const NO_PICKS = { mediaIds: [], productIds: [] };

test('the month’s spend is the same in all replies', async () => {
  const [pilot, month] = await Promise.all([getPilotState(), getSnapshot('this_month')]);
  expect(pilot.budget?.spent).toBe(13_570.5);
  expect(month.totals.spend).toBe(13_570.5);
  const spent = month.tree.reduce((sum, { figures }) => sum + figures.spend, 0);
  expect(spent).toBe(13_570.5);
});

test('a plan is made in steps, changed, and published once', async () => {
  office.shop.adsStudio.stepMs = 0;
  const threadId = await newChat();
  const run = await getSteps(await startPlan('Jalebi ki ads', threadId, NO_PICKS));
  expect(run.status).toBe('done');
  expect(run.steps).toHaveLength(6);
  expect((await getSteps(office.shop.adsStudio.runs[0]!.id.toString(), 4)).steps).toHaveLength(2);

  const { messages, drafts } = await getChat(threadId);
  expect(messages.map(({ isOwners }) => isOwners)).toEqual([true, false]);
  expect(messages[1]!.id).toBe(run.messageId);
  const [ad] = drafts[run.draftId]!.spec.ads;
  expect(ad?.productName).toBe('Jalebi');

  await editDraft(run.draftId, { removeAd: ad!.key });
  const changed = await editDraft(run.draftId, { dailyBudget: 250 });
  expect(changed.spec).toMatchObject({ dailyBudget: 250, ads: [{ key: 'ad1' }, { key: 'ad2' }] });

  await publishDraft(run.draftId);
  await expect(publishDraft(run.draftId)).rejects.toThrow('This plan is published.');
  expect((await getDraft(run.draftId)).status).toBe('published');
  expect((await getSnapshot('today')).tree[0]).toMatchObject({ dailyBudget: 250, on: true });
});

test('campaigns, ad sets and ads are changed on their own platform', async () => {
  const [meta, google] = [office.shop.ads.campaigns[1]!, office.shop.ads.campaigns.at(-1)!];
  const adset = meta.adsets[0]!;
  await updateNode({ platform: 'google', level: 'campaign', id: google.id }, { on: false });
  await updateNode({ platform: 'meta', level: 'adset', id: adset.id }, { dailyBudget: 240 });
  await updateNode({ platform: 'meta', level: 'ad', id: adset.ads[0]!.id, adsetId: adset.id }, { on: false });
  await campaignAction(office.shop.ads.campaigns[0]!.id, 'pause');
  expect(office.requests.at(-4)).toMatch(/google\/update-campaign$/);
  const { tree } = await getSnapshot('last_7d', true);
  expect(tree.at(-1)?.on).toBe(false);
  expect(tree[0]).toMatchObject({ on: false, dailyBudget: 400 });
  expect(tree[1]).toMatchObject({ on: true, dailyBudget: null, adsets: [{ dailyBudget: 240 }, {}] });
  expect(tree[1]!.adsets[0]!.ads[0]).toMatchObject({ on: false, delivering: false, figures: { results: 5 } });

  await deleteCampaign('meta', meta.id);
  expect((await getSnapshot('today')).tree).toHaveLength(tree.length - 1);
});

test('areas, budget, ideas and questions of the AI', async () => {
  const found = await searchPlaces('baner road, b');
  await savePilot(asNewRecord({ places: found }));
  await savePilot({ monthly: 120_000 });
  await ideaAction(2);
  const pilot = await getPilotState();
  expect(pilot).toMatchObject({
    config: { monthly: 120_000, usingDefaultArea: false },
    // Fields that the app does not use are sent back too.
    areas: [{ name: 'Baner Road, Baner', country: 'IN' }],
  });
  expect(pilot.ideas.map(({ id }) => Number(id))).toEqual([1, 3]);
  await expect(confirmCard(1, 'pause_all')).rejects.toThrow('This has been done already.');
  expect((await getLibrary()).posts[0]).toMatchObject({ productName: 'Jalebi' });
});

describe('an unreadable answer is not a success', () => {
  const page = { kind: 'text', text: '<html>Sign in to the Wi-Fi</html>' } as const;
  const calls: [string, () => Promise<unknown>][] = [
    ['the pilot', getPilotState],
    ['a chat', getChat],
    ['steps', () => getSteps('1')],
    ['a publish', () => publishDraft('1')],
    ['a budget', () => savePilot({ monthly: 1 })],
    ['a campaign', () => getSnapshot('today')],
  ];
  test.each(calls)('%s', async (_, call) => {
    office.faults.add(page);
    await expect(call()).rejects.toThrow('HTTP 200');
    office.faults.clear();
    office.faults.add({ kind: 'cut' });
    await expect(call()).rejects.toThrow('Network error');
    office.faults.clear();
    office.faults.add({ kind: 'status', status: 200 });
    await expect(call()).rejects.toThrow('HTTP 200');
    expect(netStatus.isOnline()).toBe(true);
  });

  test('but an empty answer to a change is', async () => {
    office.faults.add({ kind: 'text', text: '' });
    await expect(checkNow()).resolves.toBeUndefined();
    await expect(metaPreview('1', 'INSTAGRAM_STORY')).rejects.toThrow('HTTP 200');
  });
});

test('waits longer for requests to Meta and Google, and reports a time-out', async () => {
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  const release = office.faults.hold('/pilot');
  const ended: string[] = [];
  const wait = (what: string, call: Promise<unknown>): Promise<void> =>
    call.then(
      () => {},
      (error: Error) => void ended.push(`${what}: ${error.message}`),
    );
  const calls = [wait('chat', getChat()), wait('pilot', getPilotState())];
  await jest.advanceTimersByTimeAsync(31_000);
  const told = 'Server ne time pe jawab nahi diya — dobara try kijiye.';
  expect(ended).toEqual([`chat: ${told}`]);
  await jest.advanceTimersByTimeAsync(15_000);
  await Promise.all(calls);
  expect(ended[1]).toBe(`pilot: ${told}`);
  release();
  jest.useRealTimers();
});
