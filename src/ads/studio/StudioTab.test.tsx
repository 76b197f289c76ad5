import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { isTouchIgnored, press } from '../../../tests/fingers';
import { settle } from '../../../tests/settle';
import { keepToken } from '../../foundation/session/token';
import type { AdsPilotState } from '../adsRecords';
import { getPilotState } from '../pilotClient';
import { StepRow } from './StepTrace';
import { StudioTab } from './StudioTab';

let pilot: AdsPilotState;
const onPilotChanged = jest.fn(async () => {});

const draw = (active = true) => <StudioTab active={active} pilot={pilot} onPilotChanged={onPilotChanged} />;
const type = (text: string) => fireEvent.changeText(screen.getByLabelText('Message to the ads AI'), text);

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  office.shop.adsStudio.stepMs = 0;
  pilot = await getPilotState();
  onPilotChanged.mockClear();
});

test('a first load that fails can be tried again', async () => {
  office.faults.add({ kind: 'text', text: '<html>Wi-Fi</html>', on: '/pilot/chat', times: 1 });
  await render(draw());
  await screen.findByRole('button', { name: 'Retry' });
  await settle(() => press('Retry'));
  expect(await screen.findByText('AI Campaign Plan')).toBeVisible();
});

test('a budget that the AI asks about is set once, even if the answer is lost', async () => {
  await render(draw());
  await screen.findByText('AI Campaign Plan');
  await type('Monthly budget 120000 karo');
  await settle(() => press('Send'));
  expect(await screen.findByText('Monthly budget ₹1,20,000 set karun?')).toBeVisible();
  office.faults.add({ kind: 'lose', on: '/chat/confirm', times: 1 });
  await settle(() => press('Haan, Set Karo'));
  expect(await screen.findByText('✓ Ho gaya')).toBeVisible();
  expect(office.shop.ads.monthly).toBe(120_000);
  await settle();
  expect(onPilotChanged).toHaveBeenCalledTimes(2);
});

test('an idea is carried out once, and its result is shown', async () => {
  await render(draw());
  await screen.findByText('AI Campaign Plan');
  await type('Koi idea?');
  await settle(() => press('Send'));
  office.faults.add({ kind: 'lose', on: '/pilot/ideas', times: 1 });
  let showWhatIsLeft = (): void => {};
  onPilotChanged.mockReturnValueOnce(new Promise((resolve) => (showWhatIsLeft = resolve)));
  const name = 'Is post ki ad chalao: Jalebi reel is going round';
  await press(name);
  expect(await screen.findByText('Ho gaya.')).toBeVisible();
  expect(office.shop.ads.ideas).toHaveLength(2);
  // The idea stays visible until the reload, but cannot be started again.
  expect(screen.getByRole('button', { name })).toBeBusy();
  await settle(showWhatIsLeft);
  // The next idea moves up, and must not be started by a second tap.
  pilot = await getPilotState();
  const now = jest.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000);
  expect(isTouchIgnored()).toBe(false);
  await screen.rerender(draw());
  expect(isTouchIgnored()).toBe(true);
  now.mockRestore();
});

test('an idea that is no longer listed is not sent, and does not count as carried out by this press', async () => {
  await render(draw());
  await screen.findByText('AI Campaign Plan');
  await type('Koi idea?');
  await settle(() => press('Send'));
  office.shop.ads.ideas = [];
  await press('Is post ki ad chalao: Jalebi reel is going round');
  expect(await screen.findByText('Yeh idea ab list mein nahi hai.')).toBeVisible();
  expect(office.requests.some((name) => name.includes('/pilot/ideas/'))).toBe(false);
});

test('at most eight products can be picked for a message; the search finds them by any word', async () => {
  await render(draw());
  await screen.findByText('AI Campaign Plan');
  await press('Reels & Products');
  await press(/^Products/);
  await fireEvent.changeText(await screen.findByLabelText('Search…'), 'barf sweets');
  const barfis = () => screen.getAllByRole('checkbox', { name: /Barfi/ });
  await waitFor(() => expect(barfis().length).toBeGreaterThan(8));
  const tiles = barfis();
  for (const tile of tiles.slice(0, 9)) await fireEvent.press(tile);
  expect(tiles[7]).toBeChecked();
  expect(tiles[8]).not.toBeChecked();
  await press('Use 8');
  await press(/^Remove Badam Barfi/);
  await press('Send');
  await screen.findByText('7 ads taiyaar hain. Dekh kar Publish kijiye.');
  await settle(() => press('Back'));
  // The picks are cleared after sending.
  expect(screen.queryByRole('button', { name: /^Remove .* Barfi/ })).toBeNull();
});

test('a plan that is ready while another tab is shown opens when the owner returns', async () => {
  await render(draw());
  await screen.findByText('AI Campaign Plan');
  await type('Barfi ki ads');
  await press('Send');
  await screen.rerender(draw(false));
  await screen.findByText('Barfi ki ads');
  await settle();
  expect(screen.queryByText('Ad Set — Kise Dikhegi')).toBeNull();
  await screen.rerender(draw());
  expect(await screen.findByText('Ad Set — Kise Dikhegi')).toBeVisible();
});

const step = { id: 1, kind: 'budget', tone: 'ok', title: 'Budget', detail: '', image: '' };
test.each([
  ['ok', false, 'Done'],
  ['warn', false, 'Warning'],
  ['bad', false, 'Failed'],
  ['info', false, null],
  ['ok', true, null],
])('a step that went %s (live: %s) is marked %s', async (tone, live, mark) => {
  await render(<StepRow step={{ ...step, tone }} live={live} />);
  expect(screen.queryByRole('img')?.props['aria-label'] ?? null).toBe(mark);
});
