import { fireEvent, render, screen, within } from '@testing-library/react-native';
import type { InstagramPostRow } from '../../../backoffice/postQueues.ts';
import { press, pressAndSettle } from '../../../tests/fingers';
import { waitForHeldRequest } from '../../../tests/waitForHeldRequest';
import { settle } from '../../../tests/settle';
import { GlobalCustomAlertHost } from '../../foundation/alerts/GlobalCustomAlertHost';
import { closeInAppAlert } from '../../foundation/alerts/alertStore';
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { InstagramScreen } from './InstagramScreen';

const button = (name: string | RegExp) => screen.findByRole('button', { name });
const queue = () => office.shop.postQueues.instagram;
const postOf = (product: string): InstagramPostRow =>
  queue().posts.find(({ product_name }) => product_name === product)!;
const asked = (path: string): number => office.requests.filter((one) => one.endsWith(path)).length;

async function open(): Promise<void> {
  await render(
    <>
      <InstagramScreen active onBack={jest.fn()} />
      <GlobalCustomAlertHost />
    </>,
  );
  await button(/^All/);
  await settle();
}

beforeEach(async () => {
  closeInAppAlert();
  netStatus.markOnline();
  await keepToken(office.tokenFor(1));
  queue().publishMs = 0;
});

test('a post whose answer was lost is looked up in the queue and reported as live', async () => {
  await open();
  office.faults.add({ kind: 'lose', on: '/publish-now' });
  await press('Post Kesar Rasmalai now');
  await press('Post Now 🚀');
  expect(await screen.findByText('Published! 🎉')).toBeVisible();
  expect(screen.queryByRole('button', { name: 'Post Kesar Rasmalai now' })).toBeNull();
  expect(netStatus.isOnline()).toBe(true);
});

test('a post whose answer was lost is found to be live in a long queue too', async () => {
  const next = postOf('Kesar Rasmalai');
  queue().posts.push(...Array.from({ length: 60 }, (_, nth) => ({ ...next, id: 1000 + nth })));
  await open();
  await press(/^Failed/);
  office.faults.add({ kind: 'lose', on: '/publish-now' });
  await press('Post Pista Barfi now');
  await press('Post Now 🚀');
  expect(await screen.findByText('Published! 🎉')).toBeVisible();
});

test('a post that went live since the list was loaded is not posted again', async () => {
  await open();
  postOf('Kesar Rasmalai').status = 'published';
  await press('Post Kesar Rasmalai now');
  await press('Post Now 🚀');
  expect(await screen.findByText('Published! 🎉')).toBeVisible();
  expect(asked('/publish-now')).toBe(0);
});

test('a caption that was changed since the list was loaded is shown before it is posted', async () => {
  await open();
  postOf('Kesar Rasmalai').caption = 'Rasmalai at half price';
  await press('Post Kesar Rasmalai now');
  await press('Post Now 🚀');
  expect(await screen.findByText(/^The text of this post has changed/)).toBeVisible();
  expect(asked('/publish-now')).toBe(0);
  await press('OK');
  expect(await screen.findByText(/Rasmalai at half price/)).toBeVisible();
  await press('Post Kesar Rasmalai now');
  await press('Post Now 🚀');
  expect(await screen.findByText('Published! 🎉')).toBeVisible();
});

test('a post without an answer stays disabled until the queue shows that it is live', async () => {
  await open();
  office.faults.add({ kind: 'lose', on: '/publish-now', times: 1 });
  // The queue is read twice before the post is sent, and cannot be read right after.
  office.faults.add({ kind: 'drop', on: '/instagram/scheduled', after: 2, times: 1 });
  await press('Post Kesar Rasmalai now');
  await press('Post Now 🚀');
  expect(await screen.findByText('No answer came. Looking whether the post is live…')).toBeVisible();
  const release = office.faults.hold('/instagram/scheduled', 1);
  expect(await button('Post Kesar Rasmalai now')).toBeDisabled();
  await settle(release);
  expect(await screen.findByText('Published! 🎉')).toBeVisible();
  expect(asked('/publish-now')).toBe(1);
});

test('only the post that is being published is disabled', async () => {
  await open();
  const release = office.faults.hold('/publish-now', 1);
  await press('Post Kesar Rasmalai now');
  await press('Post Now 🚀');
  await press('Delete Sugar Free Kaju Katli');
  await press('Delete');
  expect(await button('All (6)')).toBeVisible();
  expect(screen.queryByText('Sugar Free Kaju Katli')).toBeNull();
  expect(await button('Post Kesar Rasmalai now')).toBeDisabled();
  expect(await button('Post Motichoor Ladoo now')).toBeEnabled();
  await settle(release);
  expect(await screen.findByText('Published! 🎉')).toBeVisible();
});

test('a plan without an answer is not made twice, and the list is reloaded', async () => {
  await open();
  await press(/Auto-Generate/);
  await press('15 Days');
  office.faults.add({ kind: 'lose', on: '/generate', times: 1 });
  await press('Generate 15 Days Now');
  expect(await screen.findByText(/It may have gone through all the same/)).toBeVisible();
  await press('OK');
  // Three of the days had posts already.
  expect(await button('Scheduled (15)')).toBeVisible();
  await press(/Auto-Generate/);
  await press('Generate 15 Days Now');
  expect(await screen.findByText('Successfully queued 12 upcoming posts.')).toBeVisible();
  expect(await button('Scheduled (15)')).toBeVisible();
});

test('a late answer does not show under another filter, and a failed load does not look empty', async () => {
  await open();
  const release = office.faults.hold('/instagram/scheduled', 1);
  await press(/^Failed/);
  await waitForHeldRequest();
  await press(/^Published/);
  expect(await screen.findByText('Soan Papdi')).toBeVisible();
  await settle(release);
  expect(screen.queryByText('Pista Barfi')).toBeNull();
  office.faults.add({ kind: 'status', status: 500, on: '/instagram/scheduled', times: 1 });
  await press(/^Failed/);
  expect(await screen.findByText('Could not load Instagram posts (HTTP 500)')).toBeVisible();
  expect(screen.queryByText('Soan Papdi')).toBeNull();
  await press('Retry');
  expect(await screen.findByText('Pista Barfi')).toBeVisible();
});

test('a caption is rewritten, but an empty answer leaves it as it is', async () => {
  await open();
  await press('Rewrite the caption of Pista Barfi');
  await press('👑 Royal Heritage & Luxury');
  expect(await screen.findByText(/^👑 Pista Barfi/)).toBeVisible();
  office.faults.add({ kind: 'text', text: '{"success":true,"caption":""}', on: '/regenerate' });
  await press('Rewrite the caption of Pista Barfi');
  await press('🎉 Festive Gifting & Joy');
  expect(await screen.findByText('Could not rewrite caption.')).toBeVisible();
  expect(screen.getByText(/^👑 Pista Barfi/)).toBeVisible();
});

test('a post can get another photo, and so can a reel without a video', async () => {
  Object.assign(postOf('Motichoor Ladoo'), {
    video_url: '',
    cover_url: '',
    image_url: 'uploads/reels/ladoo.mp4?v=2',
  });
  await open();
  office.faults.add({ kind: 'status', status: 500, on: '/product-images', times: 1 });
  await press('Play the reel of Motichoor Ladoo');
  expect(screen.queryAllByRole('radio')).toHaveLength(0);
  expect(await button('Apply Selected Photo')).toBeDisabled();
  await press('Retry');
  const photos = await screen.findAllByRole('radio');
  // The product's own picture is also among the shop's, and is listed once.
  expect(photos).toHaveLength(9);
  await settle(() => fireEvent.press(photos[0]!));
  await pressAndSettle('Apply Selected Photo');
  expect(postOf('Motichoor Ladoo').image_url).toMatch(/uploads\/products\/102\.png$/);
  expect(asked('/product-images/102')).toBe(2);
});

test('posts show their status and their time in India', async () => {
  const [post] = queue().posts;
  queue().posts = [
    { ...post!, status: 'publishing', scheduled_at: '2025-03-01T20:00:00Z' },
    { ...post!, id: 2, status: 'published', published_at: '2025-03-01 09:05:00' },
    { ...post!, id: 3, scheduled_at: 'soon' },
  ];
  await open();
  for (const text of ['Sun, 2 Mar · 1:30 AM', 'Posted Sat, 1 Mar · 9:05 AM', '—', 'Live on @kvrsweets'])
    expect(screen.getByText(text)).toBeVisible();
  expect(within(screen.getByText('Sun, 2 Mar · 1:30 AM').parent!).getByText('Scheduled')).toBeVisible();
});
