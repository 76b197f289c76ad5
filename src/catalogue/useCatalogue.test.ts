import { renderHook, waitFor } from '@testing-library/react-native';
import { settle } from '../../tests/settle';
import { signIn } from '../../tests/signIn';
import { netStatus } from '../foundation/requests/netStatus';
import { files } from '../platform/files';
import { useCatalogue } from './useCatalogue';

test('a catalogue that could not be loaded offline arrives once the phone is online', async () => {
  await files.remove('kvr-catalogue.json');
  await signIn(1);
  office.faults.add({ kind: 'drop' });
  const { result } = await renderHook(useCatalogue);
  await settle();
  expect(result.current).toBeNull();

  office.faults.clear();
  netStatus.markOnline();
  await waitFor(() => expect(result.current?.products).not.toHaveLength(0));
});
