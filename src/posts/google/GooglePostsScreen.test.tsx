import { fireEvent, render, screen } from '@testing-library/react-native';
import type { GooglePostRow } from '../../../backoffice/postQueues.ts';
import { press } from '../../../tests/fingers';
import { settle } from '../../../tests/settle';
import { GlobalCustomAlertHost } from '../../foundation/alerts/GlobalCustomAlertHost';
import { closeInAppAlert } from '../../foundation/alerts/alertStore';
import { removeCached } from '../../foundation/offline/cache';
import { netStatus } from '../../foundation/requests/netStatus';
import { getToken, keepToken } from '../../foundation/session/token';
import { GooglePostsScreen } from './GooglePostsScreen';

const button = (name: string | RegExp) => screen.findByRole('button', { name });
const type = (label: string, text: string) =>
  settle(() => fireEvent.changeText(screen.getByLabelText(label), text));
const shows = (text: string | RegExp) => screen.findByText(text);

const queue = () => office.shop.postQueues.google;
const postOf = (product: string): GooglePostRow =>
  queue().posts.find(({ product_name }) => product_name === product)!;
const asked = (path: string): number => office.requests.filter((one) => one.endsWith(path)).length;

async function open(): Promise<void> {
  await render(
    <>
      <GooglePostsScreen active onBack={jest.fn()} />
      <GlobalCustomAlertHost />
    </>,
  );
  await settle();
}

beforeEach(async () => {
  closeInAppAlert();
  netStatus.markOnline();
  await keepToken(office.tokenFor(1));
  await removeCached('gbp-scheduled-posts');
  queue().publishMs = 0;
});

test('a refused post can be published with a corrected text', async () => {
  await open();
  await press('Gulab Jamun, Failed');
  expect(await shows('Google refused this post')).toBeVisible();
  await press('Retry Now');
  await press('Publish');
  expect(await shows('Not Published')).toBeVisible();
  await press('OK');
  await type('Post Text (no prices)', ' ताज़ा गुलाब जामुन ');
  await press('Retry Now');
  await press('Publish');
  expect(await shows('"Gulab Jamun" is live on Google Maps.')).toBeVisible();
  expect(screen.queryByText('Google refused this post')).toBeNull();
  expect(postOf('Gulab Jamun')).toMatchObject({ status: 'published', summary: 'ताज़ा गुलाब जामुन' });
});

test('a post whose answer was lost shows as published, not as the cache has it', async () => {
  await open();
  office.faults.add({ kind: 'lose', on: '/publish-now', times: 1 });
  await press('Kesar Peda, Scheduled');
  await press('Publish Now');
  await press('Publish');
  expect(await shows('"Kesar Peda" is live on Google Maps.')).toBeVisible();
  expect(await button('Kesar Peda, Published')).toBeVisible();
  expect(asked('/publish-now')).toBe(1);
});

test('a text that was changed since the list was loaded is shown before it is published', async () => {
  await open();
  await press('Kesar Peda, Scheduled');
  postOf('Kesar Peda').summary = 'Peda at half price';
  await press('Publish Now');
  await press('Publish');
  expect(await shows(/^The text of this post has changed/)).toBeVisible();
  expect(asked('/publish-now')).toBe(0);
  await press('OK');
  expect(screen.getByLabelText('Post Text (no prices)')).toHaveDisplayValue('Peda at half price');
  await press('Publish Now');
  await press('Publish');
  expect(await shows('"Kesar Peda" is live on Google Maps.')).toBeVisible();
});

test('publishing one post does not unlock or close another', async () => {
  await open();
  const release = office.faults.hold('/publish-now', 1);
  await press('Kesar Peda, Scheduled');
  await press('Publish Now');
  await press('Publish');
  await press('Close');
  await press('Badam (Almonds), Scheduled');
  await press('Pause');
  expect(await button('Resume')).toBeEnabled();
  expect(postOf('Badam (Almonds)').status).toBe('draft');
  await settle(release);
  await press('OK');
  expect(await button('Resume')).toBeEnabled();
  await press('Close');
  expect(await button('Kesar Peda, Published')).toBeVisible();
});

test('a text is saved only if it is new and not empty', async () => {
  await open();
  await press('Kesar Peda, Scheduled');
  await type('Post Text (no prices)', ' ');
  await press('Save Text');
  expect(await shows('The post cannot be empty.')).toBeVisible();
  await press('OK');
  office.faults.add({ kind: 'refuse', error: 'Too long.', on: '/gbp/scheduled/', times: 1 });
  await type('Post Text (no prices)', 'केसर पेड़ा, रोज़ ताज़ा');
  await press('Save Text');
  expect(await shows('Too long.')).toBeVisible();
  await press('OK');
  await press('Save Text');
  expect(await shows('केसर पेड़ा, रोज़ ताज़ा')).toBeVisible();
  expect(screen.queryByRole('button', { name: 'Save Text' })).toBeNull();
});

test('a month is planned at the typed time; the reason of a refusal is shown', async () => {
  await open();
  await press('Plan');
  await type('Post Time (24h)', '25:30');
  await press('Schedule 30 Days');
  expect(await shows('Type the time as HH:MM, for example 10:00.')).toBeVisible();
  await press('OK');
  await type('Post Time (24h)', '९:३०');
  await press('Replace Them');
  office.faults.add({
    kind: 'text',
    text: '{"success":false,"message":"The AI is asleep."}',
    on: '/generate-30-day',
    times: 1,
  });
  await press('Schedule 30 Days');
  expect(await shows('The AI is asleep.')).toBeVisible();
  await press('OK');
  await press('Schedule 30 Days');
  // One day has a paused post, which is kept.
  expect(await shows('29 posts scheduled.')).toBeVisible();
  expect(await button('Scheduled 29')).toBeVisible();
  expect(queue().posts.at(-1)?.scheduled_at).toMatch(/ 09:30:00$/);
});

test('a plan without an answer is reported at once, and its sheet can be closed', async () => {
  await open();
  await press('Plan');
  office.faults.add({ kind: 'text', status: 502 });
  await press('Schedule 30 Days');
  expect(await shows('No Answer')).toBeVisible();
  await press('OK');
  await press('Close');
  expect(screen.queryByText('Plan Google Posts')).toBeNull();
  office.faults.clear();
});

test('offline the cached list is shown, with a note', async () => {
  await open();
  await screen.unmount();
  office.faults.add({ kind: 'drop', on: '/gbp/' });
  await open();
  expect(await shows('Offline — showing the saved list.')).toBeVisible();
  expect(await shows(/^Next post: Kesar Peda/)).toBeVisible();
});

test('without permission a message is shown and the user stays signed in', async () => {
  office.shop.staff[0]!.permissions.page_instagram = 0;
  await open();
  expect(await shows(/^You do not have permission for Google Posts/)).toBeVisible();
  expect(await getToken()).not.toBeNull();
});
