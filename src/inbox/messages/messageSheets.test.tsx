import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { clipboard } from '../../platform/clipboard';
import { messagesOf } from '../chatRecords';
import { AttachmentSheet } from '../writing/AttachmentSheet';
import { newTempId } from '../conversation';
import { MessageActionSheet } from './MessageActionSheet';

const message = (row: object) => messagesOf([{ id: 7, ...row }], '919822012345', 1)[0]!;

/** All callbacks, in the order in which they were called. */
const heard: string[] = [];
const hear = (what: string) =>
  jest.fn((...[about, more]: unknown[]) => {
    heard.push([what, typeof about === 'string' ? about : more].filter(Boolean).join(' '));
  });
const ACTIONS = {
  onReact: hear('react'),
  onReply: hear('reply'),
  onToggleStar: hear('star'),
  onAiExtract: hear('extract'),
  onRetry: hear('retry'),
  onRemove: hear('remove'),
  onClose: hear('close'),
};

const open = (row: object, props = {}) =>
  render(<MessageActionSheet visible message={message(row)} {...ACTIONS} {...props} />);

beforeEach(() => {
  heard.length = 0;
});
afterEach(() => jest.useRealTimers());

const COPY = 'Copy Text';
const EXTRACT = 'Extract to POS Cart';

test.each<[row: object, offered: string[], props?: object]>([
  [{ message: 'Ek kilo dena' }, ['Reply', 'Star Message', COPY, EXTRACT]],
  [{ msg_type: 'image', media_id: '1' }, ['Reply', 'Star Message', EXTRACT]],
  [{ message: '[Template: x]' }, ['Reply', 'Star Message', EXTRACT]],
  [{ message: '{"latitude":22.3,"longitude":70.8}' }, ['Reply', 'Star Message', EXTRACT]],
  [
    { id: newTempId(), message: 'Ji', direction: 'outgoing', status: 'failed' },
    ['Reply', 'Star Message', COPY, 'Retry Sending', 'Remove Message'],
  ],
  [
    { message: 'Ji', direction: 'outgoing', status: 'failed' },
    ['Reply', 'Star Message', COPY, 'Retry Sending'],
  ],
  [
    { message: 'Ji', direction: 'outgoing', status: 'sent' },
    ['Reply', 'Unstar Message', COPY],
    { isStarred: true },
  ],
  [{ message: 'Ji' }, ['Reply', 'Star Message', COPY], { onAiExtract: undefined }],
])('%j offers %j', async (row, offered, props = {}) => {
  await open(row, props);
  const names = (role: string) =>
    screen.getAllByRole(role).map((one) => String(one.props.accessibilityLabel));
  expect(names('button')).toEqual(['👍', '❤️', '😂', '😮', '😢', '🙏'].map((emoji) => `React with ${emoji}`));
  expect(names('menuitem')).toEqual(offered);
});

test('only the first choice is carried out, after the sheet has closed', async () => {
  // With real timers the sheet could be closed before the second press on a busy machine.
  jest.useFakeTimers({ doNotFake: ['setImmediate', 'nextTick', 'queueMicrotask'] });
  await open({ message: 'Ek kilo dena' });
  await fireEvent.press(screen.getByRole('button', { name: 'React with 👍' }));
  await fireEvent.press(screen.getByRole('menuitem', { name: 'Reply' }));
  expect(heard).toEqual([]);
  jest.runOnlyPendingTimers();
  expect(heard).toEqual(['close', 'react 👍']);
});

test('a text is copied with its spaces, and the sheet stays open if copying fails', async () => {
  const copy = jest.spyOn(clipboard, 'copy').mockRejectedValueOnce(new Error('no clipboard'));
  await open({ message: '  Flat 12\n' });
  await fireEvent.press(screen.getByRole('menuitem', { name: COPY }));
  expect(heard).toEqual([]);
  await fireEvent.press(screen.getByRole('menuitem', { name: COPY }));
  await waitFor(() => expect(heard).toEqual(['close']));
  expect(copy).toHaveBeenLastCalledWith('  Flat 12\n');
});

test('the attachment menu closes before the chosen item opens', async () => {
  await render(<AttachmentSheet visible onSelect={hear('open')} onClose={hear('close')} />);
  expect(screen.getAllByRole('menuitem')).toHaveLength(10);
  await fireEvent.press(screen.getByRole('menuitem', { name: 'Payment QR' }));
  expect(heard).toEqual(['close', 'open payment']);
});
