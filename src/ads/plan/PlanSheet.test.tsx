import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { useStore } from 'zustand';
import { settle } from '../../../tests/settle';
import { keepToken } from '../../foundation/session/token';
import { getChat } from '../pilotClient';
import { createPlanStore, type Plans } from './plans';
import { PlanSheet } from './PlanSheet';

let plans: Plans;
let isLeft: boolean;
const onClose = jest.fn();

const press = (name: string | RegExp) => fireEvent.press(screen.getAllByRole('button', { name })[0]!);

function Shown({ monthly }: { monthly?: number }) {
  const [plan] = Object.values(useStore(plans.store).plans);
  return plan && <PlanSheet plan={plan} plans={plans} monthly={monthly} onClose={onClose} />;
}

beforeEach(async () => {
  await keepToken(office.tokenFor(1));
  office.shop.adsStudio.stepMs = 0;
  isLeft = false;
  plans = createPlanStore({ isLeft: () => isLeft, onPublished: jest.fn() });
  plans.startRequest()(Object.values((await getChat()).drafts));
});
afterEach(() => {
  isLeft = true;
});

test('a plan’s budget and ads can be changed, and it is published as shown', async () => {
  await render(<Shown monthly={25_000} />);
  await press('Change the daily budget');
  await fireEvent.changeText(screen.getByLabelText('Daily budget'), '20');
  await press('Save');
  expect(await screen.findByText('An ad needs at least ₹90 a day.')).toBeVisible();
  await fireEvent.changeText(screen.getByLabelText('Daily budget'), '250');
  expect(screen.getByText('Publish se pehle naya daily budget Save kijiye.')).toBeVisible();
  expect(screen.getByRole('button', { name: /^Publish/ })).toBeDisabled();
  const release = office.faults.hold('/pilot/drafts/', 1);
  await press('Save');
  expect(screen.getByRole('button', { name: /^Publish/ })).toBeDisabled();
  await settle(release);

  await fireEvent(screen.getByLabelText('Google Search'), 'valueChange', true);
  expect(await screen.findByRole('button', { name: 'Publish · ₹400/day' })).toBeEnabled();
  for (const name of [/^Remove/, /^Remove/]) await settle(() => press(name));
  // The last ad cannot be removed.
  expect(screen.queryByRole('button', { name: /^Remove/ })).toBeNull();

  const answer = office.faults.hold('/pilot/drafts/', 1);
  await press(/^Publish/);
  expect(screen.getByRole('button', { name: /^Publish/ })).toBeBusy();
  await settle(answer);
  expect(await screen.findByText('Live ✓')).toBeVisible();
  expect(screen.getByText('Publish khatam')).toBeVisible();
  expect(screen.queryByRole('button', { name: 'Change the daily budget' })).toBeNull();
  const [search, meta] = office.shop.ads.campaigns;
  expect([search?.daily_budget, meta?.daily_budget]).toEqual([150, 250]);
  expect(meta?.adsets[0]?.ads).toHaveLength(1);
});

test('a plan that was changed on another phone is not published unseen', async () => {
  await render(<Shown monthly={25_000} />);
  const [draft] = office.shop.adsStudio.drafts;
  draft!.spec.dailyBudget = 9000;
  await press(/^Publish/);
  expect(await screen.findByText('Plan badal gaya hai. Dekh kar phir Publish kijiye.')).toBeVisible();
  expect(draft!.status).toBe('draft');
  expect(screen.getByRole('button', { name: 'Publish · ₹9,000/day' })).toBeEnabled();
});

test('a plan cannot be published without a monthly budget, but can be discarded', async () => {
  await render(<Shown monthly={0} />);
  expect(screen.getByRole('button', { name: /^Publish/ })).toBeDisabled();
  expect(screen.getByText(/^Publish se pehle/)).toBeVisible();
  await press('Discard the plan');
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(office.shop.adsStudio.drafts[0]?.status).toBe('discarded');
});

test('ads can be previewed in all their placements', async () => {
  await render(<Shown monthly={25_000} />);
  await press('Preview Besan Ladoo');
  for (const place of ['IG Feed', 'Story', 'Reels', 'Facebook'])
    expect(screen.getByRole('button', { name: place })).toBeVisible();
  expect(screen.queryByRole('button', { name: 'Google' })).toBeNull();
  await press('Facebook');
  expect(screen.getAllByText(/^Besan Ladoo · ₹/)).toHaveLength(1);
});
