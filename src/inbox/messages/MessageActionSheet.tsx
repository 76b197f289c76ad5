import { useEffect, useRef, useState } from 'react';
import { Dimensions, Pressable, StyleSheet, View } from 'react-native';
import { Modal } from '../../foundation/kit/Modal';
import { Text } from '../../foundation/kit/Text';
import { POP_IN } from '../../foundation/look/motion';
import { colors, elevation, radius } from '../../foundation/look/tokens';
import { clipboard } from '../../platform/clipboard';
import { haptics } from '../../platform/haptics';
import { type ChatMessage, isTempId, readable } from '../chatRecords';
import { AnimatedView } from '../../platform/AnimatedView';
import { MenuRow } from '../MenuRow';
import { chatColors } from './bubbleLook';

type MessageHandler = (message: ChatMessage) => void;

type Actions = {
  isStarred?: boolean;
  onReact?: (message: ChatMessage, emoji: string) => void;
  onReply?: MessageHandler;
  onToggleStar?: MessageHandler;
  onAiExtract?: MessageHandler;
  onRetry?: MessageHandler;
  onRemove?: MessageHandler;
  onClose: () => void;
};

type Props = Actions & { visible: boolean; message: ChatMessage | null };

const REACTIONS = ['👍', '❤️', '😂', '😮', '😢', '🙏'];
const FADE_MS = 80;

/** Menu for a message that was pressed long, with emoji reactions above it. */
export const MessageActionSheet = ({ visible, message, ...actions }: Props) => (
  <Modal
    visible={visible && !!message}
    transparent
    animationType="none"
    avoidKeyboard={false}
    onRequestClose={actions.onClose}
  >
    {message && <Sheet message={message} {...actions} />}
  </Modal>
);

function Sheet({
  message,
  isStarred = false,
  onReact,
  onReply,
  onToggleStar,
  onAiExtract,
  onRetry,
  onRemove,
  onClose,
}: Actions & { message: ChatMessage }) {
  const [isLeaving, setLeaving] = useState(false);
  const fading = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(fading.current), []);

  /** Closes the sheet before running the action, which may open something in its place. */
  const closeThen = (act?: MessageHandler) => (): void => {
    if (isLeaving) return;
    haptics.light();
    setLeaving(true);
    fading.current = setTimeout(() => {
      onClose();
      act?.(message);
    }, FADE_MS);
  };
  const copy = (): Promise<void> =>
    clipboard.copy(message.message).then(
      () => {
        haptics.success();
        closeThen()();
      },
      // Keep the sheet open for another try.
      () => {},
    );

  const isOurs = message.direction === 'outgoing';
  const canCopy = !!readable(message.message) && !message.message.startsWith('[');
  return (
    <Pressable accessible={false} focusable={false} onPress={closeThen()} style={styles.veil}>
      <AnimatedView style={[styles.column, POP_IN]}>
        <AnimatedView style={[styles.parts, FADE, isLeaving && styles.gone]}>
          <View style={styles.reactions}>
            {REACTIONS.map((emoji) => (
              <Pressable
                key={emoji}
                accessibilityRole="button"
                accessibilityLabel={`React with ${emoji}`}
                onPress={() => {
                  haptics.medium();
                  closeThen((to) => onReact?.(to, emoji))();
                }}
                style={({ pressed }) => [styles.reaction, pressed && styles.pressed]}
              >
                <Text style={styles.emoji}>{emoji}</Text>
              </Pressable>
            ))}
          </View>
          <View accessibilityRole="menu" style={styles.card}>
            <MenuRow
              icon="corner-up-left"
              text="Reply"
              iconColor={chatColors.green}
              onPress={closeThen(onReply)}
            />
            <MenuRow
              icon="star"
              text={isStarred ? 'Unstar Message' : 'Star Message'}
              iconColor={isStarred ? colors.amber : colors.textMuted}
              onPress={closeThen(onToggleStar)}
            />
            {canCopy && <MenuRow icon="copy" text="Copy Text" onPress={() => void copy()} />}
            {!isOurs && onAiExtract && (
              <MenuRow
                icon="zap"
                text="Extract to POS Cart"
                iconColor={colors.upiPurple}
                color={colors.upiPurple}
                onPress={closeThen(onAiExtract)}
              />
            )}
            {isOurs && message.status === 'failed' && onRetry && (
              <MenuRow
                icon="refresh-cw"
                text="Retry Sending"
                iconColor={colors.danger}
                color={colors.danger}
                onPress={closeThen(onRetry)}
              />
            )}
            {isTempId(message.id) && message.status === 'failed' && onRemove && (
              <MenuRow
                icon="trash-2"
                text="Remove Message"
                iconColor={colors.danger}
                color={colors.danger}
                onPress={closeThen(onRemove)}
              />
            )}
          </View>
        </AnimatedView>
      </AnimatedView>
    </Pressable>
  );
}

const FADE = { transitionProperty: 'opacity', transitionDuration: FADE_MS } as const;

const styles = StyleSheet.create({
  veil: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.backdrop,
  },
  column: { width: Math.min(320, Dimensions.get('window').width * 0.85) },
  parts: { gap: 10, opacity: 1 },
  gone: { opacity: 0 },
  reactions: {
    ...elevation.md,
    flexDirection: 'row',
    justifyContent: 'space-between',
    padding: 6,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  reaction: { alignItems: 'center', justifyContent: 'center', flex: 1, height: 44, borderRadius: 22 },
  // The emoji is a button, so it is sized like an icon and not like text.
  emoji: { fontSize: 26, lineHeight: 34 },
  card: { ...elevation.md, paddingVertical: 6, borderRadius: radius.md, backgroundColor: colors.surface },
  pressed: { backgroundColor: colors.surfaceMuted },
});
