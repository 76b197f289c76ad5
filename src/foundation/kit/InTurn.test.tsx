import { render, screen } from '@testing-library/react-native';
import { useEffect } from 'react';
import { Text } from 'react-native';
import { InTurn } from './InTurn';

function List({ onClose }: { onClose: () => void }) {
  useEffect(() => onClose, [onClose]);
  return <Text>List</Text>;
}

test('a part that comes later leaves the others standing', async () => {
  const onClose = jest.fn();
  const page = (note: string) => (
    <InTurn>
      <Text>Head</Text>
      {!!note && <Text>{note}</Text>}
      <List onClose={onClose} />
    </InTurn>
  );
  await render(page(''));
  expect(await screen.findByText('List')).toBeVisible();
  await screen.rerender(page('Not up to date'));
  expect(screen.getByText('Not up to date')).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();
});
