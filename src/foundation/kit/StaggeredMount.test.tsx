import { render, screen } from '@testing-library/react-native';
import { useEffect } from 'react';
import { Text } from 'react-native';
import { StaggeredMount } from './StaggeredMount';

function List({ onClose }: { onClose: () => void }) {
  useEffect(() => onClose, [onClose]);
  return <Text>List</Text>;
}

test('adding a child later does not unmount the others', async () => {
  const onClose = jest.fn();
  const page = (note: string) => (
    <StaggeredMount>
      <Text>Head</Text>
      {!!note && <Text>{note}</Text>}
      <List onClose={onClose} />
    </StaggeredMount>
  );
  await render(page(''));
  expect(await screen.findByText('List')).toBeVisible();
  await screen.rerender(page('Not up to date'));
  expect(screen.getByText('Not up to date')).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();
});
