/*
 * Connects the chat's rows to the inverted list and draws each one as a MessageBubble. The star
 * state and day heading are worked out here per row, while the tap handlers are passed through
 * unchanged.
 */
import type { Ref } from 'react';
import { StyleSheet } from 'react-native';
import { useToday } from '../../foundation/data/useToday';
import { InvertedList, type InvertedListHandle } from '../../foundation/kit/InvertedList';
import { type ChatMessage, isTempId } from '../chatRecords';
import { type ChatRow, dayHeadingAbove, messageKey } from '../conversation';
import type { MediaPreviewItem } from './mediaPreview';
import { MessageBubble } from './MessageBubble';
import { type StarKey, starKeyOf } from './useStars';
import { chatColors } from './bubbleLook';

type Props = {
  ref: Ref<InvertedListHandle>;
  /** Oldest first. */
  rows: readonly ChatRow[];
  /**
   * Compared with `includes`, which is strict: a key 5 does not match '5'.
   */
  starred: readonly StarKey[];
  // Messages do not render again for new handlers, so these must not depend on the page's current state.
  onMediaPress: (item: MediaPreviewItem) => void;
  onLongPress: (message: ChatMessage) => void;
  onRetryUpload: (message: ChatMessage) => void;
};

export function MessageList({ ref, rows, starred, ...taps }: Props) {
  // The headings depend on the current day, so `today` goes into `extraData` along with `starred`;
  // neither is part of `rows`.
  const today = useToday();
  // `before` can be undefined, and `dayHeadingAbove` has to cope with that.
  const draw = (row: ChatRow, before: ChatRow | undefined) => (
    <MessageBubble
      key={messageKey(row)}
      message={row}
      dayLabel={dayHeadingAbove(row, before, today)}
      isStarred={starred.includes(starKeyOf(row))}
      {...taps}
    />
  );
  // `isOwn` means a row with a temporary id, not every outgoing message.
  return (
    <InvertedList
      ref={ref}
      rows={rows}
      keyOf={messageKey}
      isOwn={({ id }) => isTempId(id)}
      renderRow={draw}
      extraData={[starred, today]}
      color={chatColors.ground}
      partStyle={styles.part}
    />
  );
}

const styles = StyleSheet.create({
  part: { paddingHorizontal: 10 },
});
