import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { ErrorBoundary } from '../../foundation/kit/ErrorBoundary';
import { Text } from '../../foundation/kit/Text';
import { colors, fonts, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { ChatOrderCard, type OrderAction } from '../chatOrder/ChatOrderCard';
import type { OrderObject } from '../chatOrder/parseOrderMessage';
import { type ChatMessage, formatWhatsAppClock } from '../chatRecords';
import { WebChatCards } from '../website/WebChatCards';
import { WebEventRow } from '../website/WebEventRow';
import { WebVisitorCard } from '../website/WebVisitorCard';
import { BubbleImage } from './BubbleImage';
import { BUBBLE_WIDTH, chatColors } from './bubbleLook';
import { InBubbleAudioPlayer } from './InBubbleAudioPlayer';
import type { MediaPreviewItem } from './mediaPreview';
import { MessageCard } from './MessageCard';
import { extractReactionEmojis, type MessageContent, readMessageContent } from './messageContent';
import { MessageFile } from './MessageFile';
import { MessageText } from './MessageText';
import { WhatsAppTick } from './WhatsAppTick';

type Props = {
  message: ChatMessage;
  /** Date shown above the first message of a day. */
  dayLabel?: string | undefined;
  isStarred?: boolean;
  onMediaPress?: (item: MediaPreviewItem) => void;
  onRetryUpload?: (message: ChatMessage) => void;
  onLongPress?: (message: ChatMessage) => void;
  /** Called on a long press if there is no `onLongPress`. */
  onReply?: (message: ChatMessage) => void;
  onOrderAction?: (action: OrderAction, order: OrderObject, messageId: number) => void;
};

const COMPARED = ['id', 'status', 'message', 'media_url', 'reply_text'] as const;

const isSameMessage = (one: ChatMessage, other: ChatMessage): boolean =>
  one === other ||
  (COMPARED.every((field) => one[field] === other[field]) &&
    (one.web_cards?.length ?? 0) === (other.web_cards?.length ?? 0) &&
    one.web_visitor === other.web_visitor &&
    extractReactionEmojis(one).join() === extractReactionEmojis(other).join());

/**
 * One message of a chat. It only renders again when something visible has changed. New handlers do not count, so they
 * must not depend on the page's state at the time they were created.
 */
export const MessageBubble = memo(
  Bubble,
  (before, now) =>
    before.dayLabel === now.dayLabel &&
    !before.isStarred === !now.isStarred &&
    isSameMessage(before.message, now.message),
);

function Bubble({ dayLabel, ...written }: Props) {
  const { msg_type, message, created_at, web_event, web_visitor } = written.message;
  return (
    <ErrorBoundary
      // A customer's message can contain anything, and must not crash the whole chat.
      renderProblem={() => <Text style={styles.day}>This message cannot be shown.</Text>}
    >
      {!!dayLabel && <Text style={styles.day}>{dayLabel}</Text>}
      {msg_type === 'web_event' ? (
        <WebEventRow {...web_event} text={message} at={created_at} />
      ) : msg_type === 'web_visitor' && web_visitor ? (
        <WebVisitorCard info={web_visitor} />
      ) : (
        <WrittenMessage {...written} />
      )}
    </ErrorBoundary>
  );
}

function WrittenMessage({
  message,
  isStarred = false,
  onLongPress,
  onReply,
  ...actions
}: Omit<Props, 'dayLabel'>) {
  const content = readMessageContent(message);
  const { outgoing, reactions, isPurePicture, sender, quote } = content;

  const handleLongPress = (): void => {
    haptics.medium();
    (onLongPress ?? onReply)?.(message);
  };

  return (
    <>
      <Pressable
        focusable={false}
        delayLongPress={280}
        onLongPress={handleLongPress}
        style={[
          styles.bubble,
          outgoing ? styles.outgoing : styles.incoming,
          isPurePicture && styles.tight,
          reactions.length > 0 && styles.reacted,
        ]}
      >
        {sender && (
          <Text style={[styles.sender, sender.isAi && styles.assistant, isPurePicture && styles.overPicture]}>
            {sender.label}
          </Text>
        )}
        {!!quote && (
          <View style={styles.quote}>
            <Text numberOfLines={2} style={styles.quoteText}>
              {quote}
            </Text>
          </View>
        )}
        <Body {...{ message, isStarred, content, ...actions }} onHold={handleLongPress} />
        {!isPurePicture && <Foot {...{ message, outgoing, isStarred }} />}
        {reactions.length > 0 && (
          <View style={[styles.reactions, outgoing ? styles.reactionsLeft : styles.reactionsRight]}>
            {reactions.map((emoji) => (
              <Text key={emoji} style={styles.reaction}>
                {emoji}
              </Text>
            ))}
          </View>
        )}
      </Pressable>
      {message.web_cards && <WebChatCards cards={message.web_cards} />}
    </>
  );
}

type FootProps = { message: ChatMessage; outgoing: boolean; isStarred: boolean };

function Foot({ message, outgoing, isStarred }: FootProps) {
  const time = <Text style={styles.time}>{formatWhatsAppClock(message.created_at)}</Text>;
  if (!outgoing && !isStarred) return time;
  return (
    <View style={styles.foot}>
      {isStarred && <Text style={[styles.time, styles.star]}>★</Text>}
      {time}
      {outgoing && <WhatsAppTick status={message.status} />}
    </View>
  );
}

type BodyProps = Omit<Props, 'onLongPress' | 'onReply'> & { content: MessageContent; onHold: () => void };

function Body({
  content,
  message,
  isStarred,
  onMediaPress,
  onRetryUpload,
  onOrderAction,
  onHold,
}: BodyProps) {
  const { body, mediaUrl, outgoing, hasCaption, isPurePicture, sender, quote } = content;
  if (body.kind === 'order') {
    const act =
      onOrderAction && ((...action: [OrderAction, OrderObject]) => onOrderAction(...action, message.id));
    return <ChatOrderCard card={body.order} onAction={act} />;
  }
  if (body.kind !== 'media') return <MessageCard body={body} />;
  const { media, text } = body;
  const { status, created_at } = message;
  return (
    <>
      {media?.kind === 'picture' && (
        <View style={!isPurePicture && [styles.picture, !sender && !quote && styles.top]}>
          <BubbleImage
            src={mediaUrl}
            isOutgoing={outgoing}
            status={status}
            timestamp={created_at}
            isStarred={isStarred}
            hasCaption={hasCaption}
            onRetryUpload={() => onRetryUpload?.(message)}
            onPress={() =>
              onMediaPress?.({
                type: 'image',
                url: mediaUrl,
                title: 'Photo',
                caption: hasCaption ? message.message : undefined,
                timestamp: created_at,
              })
            }
            onHold={onHold}
          />
        </View>
      )}
      {media?.kind === 'voice' && (
        <InBubbleAudioPlayer audioUrl={mediaUrl} isOutgoing={outgoing} onHold={onHold} />
      )}
      {media && media.kind !== 'picture' && media.kind !== 'voice' && (
        <MessageFile file={media} url={mediaUrl} onOpen={onMediaPress} onHold={onHold} />
      )}
      {!!text && <MessageText text={text} style={styles.text} onHold={onHold} />}
    </>
  );
}

const ROUND = 14;

const styles = StyleSheet.create({
  day: {
    alignSelf: 'center',
    marginVertical: 8,
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: radius.field,
    backgroundColor: colors.surface,
    ...type.badge,
    color: chatColors.faintInk,
    overflow: 'hidden',
  },
  bubble: {
    maxWidth: BUBBLE_WIDTH,
    gap: 4,
    marginBottom: 4,
    paddingHorizontal: 11,
    paddingTop: 7,
    paddingBottom: 5,
    borderWidth: 1,
    borderRadius: ROUND,
  },
  outgoing: {
    alignSelf: 'flex-end',
    borderColor: chatColors.ownLine,
    borderBottomRightRadius: 3,
    backgroundColor: chatColors.own,
  },
  incoming: {
    alignSelf: 'flex-start',
    borderColor: colors.border,
    borderBottomLeftRadius: 3,
    backgroundColor: colors.surface,
  },
  reacted: { marginBottom: 11, paddingBottom: 15 },
  /** Keeps the photo's distance from the bubble's edge the same with and without a caption. */
  picture: { marginHorizontal: -9 },
  top: { marginTop: -5 },
  tight: { paddingHorizontal: 2, paddingTop: 2, paddingBottom: 2 },
  sender: { ...type.badge, color: colors.violet },
  assistant: { color: chatColors.assistant },
  overPicture: { paddingHorizontal: 9, paddingTop: 5 },
  quote: {
    paddingHorizontal: 9,
    paddingVertical: 6,
    borderLeftWidth: 3,
    borderLeftColor: chatColors.green,
    borderRadius: radius.xs,
    backgroundColor: colors.darker,
  },
  quoteText: { ...type.label, color: chatColors.faintInk },
  // The same size as in the customer's own messaging app.
  text: { fontFamily: fonts.body, fontSize: 14.2, lineHeight: 20, color: chatColors.ink },
  foot: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-end', gap: 2 },
  time: { alignSelf: 'flex-end', ...type.caption, color: chatColors.faintInk },
  star: { color: colors.warning },
  reactions: {
    position: 'absolute',
    bottom: -10,
    flexDirection: 'row',
    gap: 2,
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  reactionsLeft: { left: 8 },
  reactionsRight: { right: 8 },
  reaction: type.textSmall,
});
