import { useEffect, useEffectEvent, useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { noFocusRing } from '../../foundation/look/formStyles';
import { noteLayoutShift } from '../../foundation/kit/strayTaps';
import { IconButton } from '../../foundation/kit/IconButton';
import { KeyboardShell } from '../../foundation/kit/KeyboardShell';
import { TextInput } from '../../foundation/kit/TextInput';
import { colors, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { useKeyboard } from '../../platform/keyboard';
import type { ChatMessage } from '../chatRecords';
import { chatColors } from '../messages/bubbleLook';
import { ReplyPreview } from '../messages/ReplyPreview';
import { RecordingTray } from './RecordingTray';
import { useVoiceNote, type VoiceFile } from './useVoiceNote';

type Props = {
  /** Unsent text that was kept for this chat. */
  draft?: string;
  onDraft?: (text: string) => void;
  /**
   * Text to append to the typed text whenever `seq` changes. It replaces the text that was appended last, unless
   * the user has edited that text.
   */
  injectText?: { text: string; seq: number } | null | undefined;
  onSend: (text: string) => void;
  onSendVoice?: (file: VoiceFile) => void;
  onCameraPress?: () => void;
  onAttachPress: () => void;
  onCannedRepliesPress: () => void;
  onAiAssistPress: () => void;
  replyingTo?: ChatMessage | null | undefined;
  onCancelReply: () => void;
};

const MAX_LENGTH = 4000;

/** Composer for a single chat. Give it the chat as its `key`, or text meant for one customer goes to the next. */
export function WhatsAppBottomBar({
  draft = '',
  onDraft,
  injectText,
  onSend,
  onSendVoice,
  onCameraPress,
  onAttachPress,
  onCannedRepliesPress,
  onAiAssistPress,
  replyingTo,
  onCancelReply,
}: Props) {
  const keyboard = useKeyboard();
  const voice = useVoiceNote();
  const [text, setText] = useState(draft);
  const [inserted, setInserted] = useState(injectText);
  if (injectText && injectText.seq !== inserted?.seq) {
    const typed =
      inserted?.text && text.endsWith(inserted.text) ? text.slice(0, -inserted.text.length) : text;
    setInserted(injectText);
    setText([typed.trimEnd(), injectText.text].filter(Boolean).join('\n').slice(0, MAX_LENGTH));
  }

  const reportDraft = useEffectEvent((now: string) => onDraft?.(now));
  useEffect(() => reportDraft(text), [text]);

  // The buttons for sending, for recording and for sending the recording are in the same place, so the second tap of
  // a double tap must be ignored.
  useEffect(noteLayoutShift, [voice.isRecording]);
  const words = text.trim();
  const send = (): void => {
    noteLayoutShift();
    setText('');
    onSend(words);
  };
  /** Closes the keyboard first, because the menu or sheet that opens needs its space. */
  const closeKeyboardThen = (open: () => void) => (): void => {
    Keyboard.dismiss();
    open();
  };

  return (
    <KeyboardShell hugs offset={-10}>
      <View style={[styles.bar, { paddingBottom: keyboard.visible ? 16 : 8 }]}>
        {voice.isRecording ? (
          <RecordingTray onDelete={voice.cancel} onSend={() => void voice.send(onSendVoice)} />
        ) : (
          <>
            {replyingTo && <ReplyPreview message={replyingTo} onCancel={onCancelReply} />}
            <View style={styles.row}>
              <View style={styles.field}>
                <IconButton
                  icon="paperclip"
                  label="Attach"
                  {...BUTTON_PROPS}
                  onPress={closeKeyboardThen(onAttachPress)}
                />
                <TextInput
                  multiline
                  accessibilityLabel="Message"
                  placeholder="Message"
                  placeholderTextColor={colors.textFaint}
                  maxLength={MAX_LENGTH}
                  value={text}
                  onChangeText={setText}
                  style={styles.input}
                />
                {!words && (
                  <IconButton
                    icon="message-square"
                    label="Quick replies"
                    {...BUTTON_PROPS}
                    onPress={closeKeyboardThen(onCannedRepliesPress)}
                  />
                )}
                <IconButton
                  icon="zap"
                  label="AI assist"
                  {...BUTTON_PROPS}
                  color={colors.upiPurple}
                  onPress={closeKeyboardThen(onAiAssistPress)}
                />
                {!words && onCameraPress && (
                  <IconButton
                    icon="camera"
                    label="Camera"
                    {...BUTTON_PROPS}
                    onPress={closeKeyboardThen(() => {
                      haptics.light();
                      onCameraPress();
                    })}
                  />
                )}
              </View>
              <IconButton
                icon={words ? 'send' : 'mic'}
                label={words ? 'Send' : 'Record voice note'}
                size={46}
                color={colors.white}
                background={chatColors.green}
                busy={false}
                onPress={words ? send : () => void voice.start()}
              />
            </View>
          </>
        )}
      </View>
    </KeyboardShell>
  );
}

/** On a phone the field grows with its text by itself; a browser needs this. */
const GROWS_WITH_TEXT: object = { fieldSizing: 'content' };

const BUTTON_PROPS = { size: 40, background: 'transparent' };

const styles = StyleSheet.create({
  bar: { paddingHorizontal: 8, paddingTop: 6 },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 6 },
  field: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'flex-end',
    minHeight: 46,
    paddingHorizontal: 4,
    paddingVertical: 3,
    borderRadius: 23,
    backgroundColor: colors.surface,
  },
  input: {
    flex: 1,
    minHeight: 20,
    maxHeight: 100,
    marginVertical: 10,
    padding: 0,
    ...type.textLarge,
    lineHeight: 20,
    color: colors.text,
    ...noFocusRing,
    ...GROWS_WITH_TEXT,
  },
});
