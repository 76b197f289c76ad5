import type { Ref } from 'react';
import { StyleSheet } from 'react-native';
import { useToday } from '../../foundation/data/useToday';
import { RisingList, type RisingListHandle } from '../../foundation/kit/RisingList';
import { type ChatMessage, isTempId } from '../chatRecords';
import { type ChatRow, dayLabelOf, rowKey } from '../conversation';
import type { MediaPreviewItem } from './mediaPreview';
import { MessageBubble } from './MessageBubble';
import { type StarKey, starKeyOf } from './useStars';
import { chatColors } from './bubbleLook';

type Props = {
  ref: Ref<RisingListHandle>;
  /** Oldest first. */
  rows: readonly ChatRow[];
  starred: readonly StarKey[];
  // Messages do not render again for new handlers, so these must not depend on the page's current state.
  onMediaPress: (item: MediaPreviewItem) => void;
  onLongPress: (message: ChatMessage) => void;
  onRetryUpload: (message: ChatMessage) => void;
};

export function MessageList({ ref, rows, starred, ...taps }: Props) {
  const today = useToday();
  const draw = (row: ChatRow, before: ChatRow | undefined) => (
    <MessageBubble
      key={rowKey(row)}
      message={row}
      dayLabel={dayLabelOf(row, before, today)}
      isStarred={starred.includes(starKeyOf(row))}
      {...taps}
    />
  );
  return (
    <RisingList
      ref={ref}
      rows={rows}
      keyOf={rowKey}
      isOwn={({ id }) => isTempId(id)}
      draw={draw}
      about={[starred, today]}
      color={chatColors.ground}
      partStyle={styles.part}
    />
  );
}

const styles = StyleSheet.create({
  part: { paddingHorizontal: 10 },
});
