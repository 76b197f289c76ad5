import { FlatList } from 'react-native';
import { Dialog } from '../../foundation/kit/Dialog';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { OptionRow } from '../../foundation/kit/OptionRow';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import type { AdsChat } from './studioRecords';

export const threadTitle = (thread: { title: string } | undefined): string => thread?.title || 'New chat';

type Props = Pick<AdsChat, 'threads' | 'threadId'> & {
  onOpen: (threadId: number) => void;
  onClose: () => void;
};

/** All conversations with the ads AI. */
export const ThreadsDialog = ({ threads, threadId, onOpen, onClose }: Props) => (
  <Dialog visible onClose={onClose}>
    <SheetHeader title="Chats" onClose={onClose} />
    <FlatList
      data={threads}
      keyExtractor={({ id }) => String(id)}
      renderItem={({ item }) => (
        <OptionRow
          label={threadTitle(item)}
          hint={`${item.messages} messages`}
          on={item.id === threadId}
          onPress={() => onOpen(item.id)}
        />
      )}
      ListEmptyComponent={<EmptyState icon="message-circle" text="No chats yet." />}
      contentContainerStyle={{ padding: 8 }}
      style={{ flexGrow: 0 }}
    />
  </Dialog>
);
