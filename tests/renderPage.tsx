import { render } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { fetchPosCatalog } from '../src/catalogue/catalogue';
import { usePOSStore } from '../src/counter/cart/cartStore';
import { CounterSheets } from '../src/counter/CounterSheets';
import { NO_OPEN_SHEETS } from '../src/counter/openSheets';
import { GlobalCustomAlertHost } from '../src/foundation/alerts/GlobalCustomAlertHost';
import { type } from './fingers';
import { settle } from './settle';

/** Renders a page together with its alerts, and waits until it has loaded. */
export const renderPage = (page: ReactElement): Promise<void> =>
  settle(() =>
    render(
      <>
        {page}
        <GlobalCustomAlertHost />
      </>,
    ),
  );

/** Renders the checkout for the customer with this number, with ₹280 to be paid for Kaju Katli. */
export async function renderCheckout(mobile: string): Promise<void> {
  const catalogue = await fetchPosCatalog(true);
  usePOSStore.getState().quickAdd(catalogue.products.find(({ name }) => name === 'Kaju Katli')!);
  await renderPage(
    <CounterSheets catalogue={catalogue} sheets={{ ...NO_OPEN_SHEETS, checkout: true }} show={() => {}} />,
  );
  await type('Enter Mobile Number', mobile);
}
