import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { press } from '../../../tests/fingers';
import { waitForHeldRequest } from '../../../tests/waitForHeldRequest';
import { settle } from '../../../tests/settle';
import { netStatus } from '../../foundation/requests/netStatus';
import { keepToken } from '../../foundation/session/token';
import { boostReports } from './boostsClient';
import { WebsiteAdsScreen } from './WebsiteAdsScreen';

const draw = () => render(<WebsiteAdsScreen active onBack={jest.fn()} />);
const search = (text: string) =>
  fireEvent.changeText(screen.getByLabelText('Search product or category...'), text);
const inShop = (name: string) => office.shop.products.find((product) => product.name === name);

beforeEach(async () => {
  netStatus.markOnline();
  await keepToken(office.tokenFor(1));
  boostReports.forget();
});

test('a boost shows at once, and is undone if it is refused', async () => {
  await draw();
  await screen.findByText('All (124)');
  await search('mysore pak');
  const release = office.faults.hold('kq_toggle_product_boost', 1);
  await press('Boost Mysore Pak');
  expect(screen.getByText('★ Boosted (5)')).toBeVisible();
  expect(screen.getByRole('button', { name: 'Stop boosting Mysore Pak' })).toBeDisabled();
  await settle(release);
  expect(inShop('Mysore Pak')?.boosted).toBe(true);

  office.faults.add({ kind: 'refuse', error: 'Boosts are locked.', on: 'kq_toggle_product_boost' });
  office.faults.add({ kind: 'drop', on: '/analytics/ads' });
  await press('Stop boosting Mysore Pak');
  expect(await screen.findByText('Boosts are locked.')).toBeVisible();
  await waitFor(() => expect(screen.getByRole('button', { name: 'Stop boosting Mysore Pak' })).toBeEnabled());
  expect(screen.getByText('★ Boosted (5)')).toBeVisible();
});

test('a boost that changes while another range loads does not stop the loading', async () => {
  await draw();
  await screen.findByText('All (124)');
  const release = office.faults.hold('/analytics/ads', 1);
  await press('Today');
  await waitForHeldRequest();
  await press('Stop boosting Bhakarwadi');
  await waitFor(() => expect(inShop('Bhakarwadi')?.boosted).toBe(false));
  await settle(release);
  const { data: today } = await boostReports.fetchReport('today');
  const ladoo = today.products.find(({ name }) => name === 'Motichoor Ladoo');
  expect(await screen.findByText(new RegExp(`^${ladoo?.views} Views`))).toBeVisible();
  expect(screen.getByText('★ Boosted (3)')).toBeVisible();
});

test('a product is boosted with its own badge, and a refused form keeps what was typed', async () => {
  await draw();
  await screen.findByText('All (124)');
  await search('jalebi');
  await press('Customise Jalebi');
  await press('🎁 Festival Gift');
  await fireEvent.changeText(screen.getByLabelText('Badge Text on Storefront'), ' दिवाली स्पेशल ');
  await fireEvent.press(screen.getByRole('radio', { name: '10 (Top)' }));
  office.faults.add({ kind: 'refuse', error: 'Boosts are locked.', on: 'kq_toggle_product_boost', times: 1 });
  await press('Save & Apply to Website');
  await screen.findByText('Boosts are locked.');
  expect(screen.getByText('Not boosted on storefront')).toBeVisible();
  await press('Save & Apply to Website');
  expect(await screen.findByText('Customization saved for "Jalebi"!')).toBeVisible();
  expect(screen.getByText('★ दिवाली स्पेशल')).toBeVisible();
  expect(inShop('Jalebi')).toMatchObject({
    boosted: true,
    boost: { badgeText: 'दिवाली स्पेशल', badgeType: 'festival', priority: 10 },
  });
});

test('a badge whose answer was lost shows as the web store has it', async () => {
  await draw();
  await screen.findByText('All (124)');
  await search('jalebi');
  await press('Customise Jalebi');
  await press('🎁 Festival Gift');
  office.faults.add({ kind: 'cut', on: 'kq_toggle_product_boost', times: 1 });
  await press('Save & Apply to Website');
  expect(await screen.findByText('★ Festival Gift')).toBeVisible();
});
