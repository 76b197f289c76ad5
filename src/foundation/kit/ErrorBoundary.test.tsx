import { fireEvent, render, screen } from '@testing-library/react-native';
import { usePageData } from '../data/usePageData';
import { cachedFetch, getCached, setCached } from '../offline/cache';
import { BottomSheet } from './BottomSheet';
import { ErrorBoundary } from './ErrorBoundary';
import { HostBoundary } from './HostBoundary';
import { Text } from './Text';

let isBroken: boolean;
let told: jest.SpyInstance;
beforeEach(() => {
  isBroken = true;
  // React tells of each error that is caught.
  told = jest.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => told.mockRestore());

function Part() {
  if (isBroken) throw new Error('odd');
  return <Text>Fine</Text>;
}

test('what fails beside the pages takes nothing along, and opens again', async () => {
  await render(
    <>
      <Text>Counter</Text>
      <HostBoundary name="The print station">
        <Part />
      </HostBoundary>
    </>,
  );
  expect(screen.getByText('Counter')).toBeVisible();
  expect(screen.getByText('The print station cannot be shown.')).toBeVisible();
  isBroken = false;
  await fireEvent.press(screen.getByRole('button', { name: 'Open Again: The print station' }));
  expect(screen.getByText('Fine')).toBeVisible();
});

test('a sheet that fails can be closed', async () => {
  const close = jest.fn();
  await render(
    <BottomSheet visible onClose={close}>
      <Part />
    </BottomSheet>,
  );
  await fireEvent.press(screen.getByRole('button', { name: 'Close' }));
  expect(close).toHaveBeenCalled();
});

const page = (active: boolean, children = <Part />) => (
  <ErrorBoundary active={active} renderProblem={() => <Text>Broken</Text>}>
    {children}
  </ErrorBoundary>
);

test('a page is tried anew for whoever comes back to it', async () => {
  const { rerender } = await render(page(true));
  isBroken = false;
  await rerender(page(false));
  expect(screen.getByText('Broken')).toBeVisible();
  await rerender(page(true));
  expect(screen.getByText('Fine')).toBeVisible();
});

test('the copy that broke a page is not read again, and others stay', async () => {
  function List() {
    const read = async () => (await cachedFetch<{ name: string }[]>('list', async () => [{} as never])).data;
    const { data } = usePageData({ active: true, read, otherwise: '' });
    return data?.map(({ name }) => <Text key={name}>{name.trim()}</Text>);
  }
  await setCached('other', 1);
  await render(page(true, <List />));
  expect(await screen.findByText('Broken')).toBeVisible();
  expect(await getCached('list')).toBeNull();
  expect(await getCached('other')).toMatchObject({ data: 1 });
});
