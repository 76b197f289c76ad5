import { fireEvent, render, screen } from '@testing-library/react-native';
import { usePageData } from '../data/usePageData';
import { cachedFetch, getCached, setCached } from '../offline/cache';
import { BottomSheet } from './BottomSheet';
import { ErrorBoundary } from './ErrorBoundary';
import { FeatureErrorBoundary } from './FeatureErrorBoundary';
import { Text } from './Text';

let isBroken: boolean;
let consoleError: jest.SpyInstance;
beforeEach(() => {
  isBroken = true;
  // React logs each error that a boundary catches.
  consoleError = jest.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => consoleError.mockRestore());

function MaybeBroken() {
  if (isBroken) throw new Error('odd');
  return <Text>Fine</Text>;
}

test('an error in a feature beside the pages leaves the pages alone, and the feature can be opened again', async () => {
  await render(
    <>
      <Text>Counter</Text>
      <FeatureErrorBoundary name="The print station">
        <MaybeBroken />
      </FeatureErrorBoundary>
    </>,
  );
  expect(screen.getByText('Counter')).toBeVisible();
  expect(screen.getByText('The print station cannot be shown.')).toBeVisible();
  isBroken = false;
  await fireEvent.press(screen.getByRole('button', { name: 'Open Again: The print station' }));
  expect(screen.getByText('Fine')).toBeVisible();
});

test('a sheet that fails to render can be closed', async () => {
  const close = jest.fn();
  await render(
    <BottomSheet visible onClose={close}>
      <MaybeBroken />
    </BottomSheet>,
  );
  await fireEvent.press(screen.getByRole('button', { name: 'Close' }));
  expect(close).toHaveBeenCalled();
});

const page = (active: boolean, children = <MaybeBroken />) => (
  <ErrorBoundary active={active} renderProblem={() => <Text>Broken</Text>}>
    {children}
  </ErrorBoundary>
);

test('a failed page is rendered again when the user comes back to it', async () => {
  const { rerender } = await render(page(true));
  isBroken = false;
  await rerender(page(false));
  expect(screen.getByText('Broken')).toBeVisible();
  await rerender(page(true));
  expect(screen.getByText('Fine')).toBeVisible();
});

test('a cached copy that broke a page is dropped, and other copies are kept', async () => {
  function List() {
    const read = async () => (await cachedFetch<{ name: string }[]>('list', async () => [{} as never])).data;
    const { data } = usePageData({ active: true, read, fallbackError: '' });
    return data?.map(({ name }) => <Text key={name}>{name.trim()}</Text>);
  }
  await setCached('other', 1);
  await render(page(true, <List />));
  expect(await screen.findByText('Broken')).toBeVisible();
  expect(await getCached('list')).toBeNull();
  expect(await getCached('other')).toMatchObject({ data: 1 });
});
