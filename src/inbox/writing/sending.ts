import { showErrorAlert, showQuestionAlert } from '../../foundation/alerts/alertStore';
import { newJobId, outbox } from '../../foundation/offline/outbox';
import type { Outcome } from '../../foundation/requests/outcome';
import { haptics } from '../../platform/haptics';
import { type ChatMessage, isTempId } from '../chatRecords';
import { type ChatRow, newTempId } from '../conversation';
import {
  changeMessage,
  changeMessages,
  type ChatId,
  chatStoreKey,
  getConversation,
  loadMessages,
  newestListedId,
  reloadAfterSending,
  showStoredMessages,
} from '../conversations';
import { setHasFailedMessage } from '../failedMessages';
import { type MediaFile, sendWhatsAppMedia, sendWhatsAppMessage } from '../inboxClient';
import { fetchMedia } from '../messages/mediaFiles';
import { savedFileName } from '../messages/mediaPreview';
import { readMessageContent } from '../messages/messageContent';
import { clock } from '../../platform/clock';

// Whether a message was sent is shown in its own chat, even if the user has opened another chat in the meantime.

const FAILED: Partial<ChatRow> = { status: 'failed', is_refused: true };

/** Ids of the messages that are being sent at this moment. */
const sendingIds = new Set<number>();

/** Idempotency key of a message: a retry does not send it twice. */
const referenceOf = ({ id, client_ref }: ChatRow): string => client_ref ?? `wa-${id}`;

/** Shows a message at once, before the back office has it. */
function addPendingMessage(chat: ChatId, said: Partial<ChatRow>): ChatRow {
  const row: ChatRow = {
    id: newTempId(),
    wa_id: chat.wa_id,
    account_id: chat.account_id || 1,
    message: '',
    msg_type: 'text',
    direction: 'outgoing',
    status: 'pending',
    created_at: new Date(clock.now()).toISOString(),
    message_id: null,
    media_id: null,
    media_url: null,
    image_url: null,
    mime_type: null,
    reply_text: null,
    reaction: null,
    reactions: null,
    staff_name: null,
    client_ref: newJobId('wa'),
    after_id: newestListedId(chat),
    ...said,
  };
  changeMessages(chat, (rows) => [...rows, row]);
  return row;
}

async function send(row: ChatRow, caption = ''): Promise<Outcome<{ queued: boolean }>> {
  const { id, wa_id, account_id, message, media_url, mime_type, file_name } = row;
  const reference = referenceOf(row);
  sendingIds.add(id);
  const outcome = await (media_url
    ? sendWhatsAppMedia(
        wa_id,
        { uri: media_url, name: file_name, type: mime_type ?? undefined },
        caption,
        account_id,
        reference,
      )
    : sendWhatsAppMessage(wa_id, message, account_id, row.reply_to_id, reference));
  sendingIds.delete(id);
  if (!outcome.success) changeMessage(row, FAILED);
  else if (outcome.queued) haptics.warning();
  else {
    changeMessage(row, { status: 'sent' });
    void reloadAfterSending(row);
  }
  return outcome;
}

/** Sends a text. `answered` is the message that it replies to. Returns whether the text was sent or queued. */
export async function sendText(chat: ChatId, text: string, answered?: ChatMessage | null): Promise<boolean> {
  const message = text.trim();
  if (!message) return false;
  haptics.light();
  const reply = answered && {
    reply_text: answered.message || 'Quoted Message',
    reply_to_id: answered.id,
  };
  const outcome = await send(addPendingMessage(chat, { message, ...reply }));
  if (!outcome.success) showErrorAlert('Send Failed', outcome.error);
  return outcome.success;
}

/** Sends the first text to a number. If sending fails, the text is removed from the chat again. */
export async function sendFirstText(chat: ChatId, text: string): Promise<Outcome> {
  const row = addPendingMessage(chat, { message: text.trim() });
  const outcome = await send(row);
  if (!outcome.success) removeMessage(row);
  return outcome;
}

/** Removes a message that was not sent from its chat. If it was queued and then refused, the queue still has it. */
export function removeMessage(message: ChatMessage): void {
  changeMessages(message, (rows) => rows.filter(({ id }) => id !== message.id));
  void outbox.discard(referenceOf(message));
}

const VOICE_NOTE = '🎤 [Voice Note]';

/** Sends a file from the phone. If that fails, the message stays in the chat and can be sent again. */
export async function sendMedia(
  chat: ChatId,
  { uri, name, type }: MediaFile,
  as: 'image' | 'document' | 'audio' = 'image',
): Promise<void> {
  const isVoice = as === 'audio';
  const row = addPendingMessage(chat, {
    message: isVoice ? VOICE_NOTE : '',
    msg_type: as,
    media_url: uri,
    mime_type: type ?? null,
    file_name: name,
  });
  await send(row, isVoice ? '🎤 Voice Note' : '');
}

/**
 * Adds the file to a failed message that the back office has. It is fetched from there, because it may have been sent from
 * another phone. Returns null if that fails, after showing the error.
 */
async function withFile(row: ChatRow): Promise<ChatRow | null> {
  const { body, mediaUrl: url } = readMessageContent(row);
  if (isTempId(row.id) || body.kind !== 'media' || !body.media || !url) return row;
  const { media, text: message } = body;
  const item = { type: row.msg_type, url, fileName: media.kind === 'document' ? media.name : undefined };
  const file = await fetchMedia(item, 'Retry Failed');
  const file_name = savedFileName(item);
  return file && { ...row, message, media_url: file.uri, mime_type: file.type ?? row.mime_type, file_name };
}

export async function retryMessage(message: ChatMessage): Promise<void> {
  const row = getConversation(message).rows.find(({ id }) => id === message.id);
  // A poll shows it as failed again while its file is still being fetched or sent.
  if (row?.status !== 'failed' || sendingIds.has(row.id)) return;
  haptics.light();
  changeMessage(row, { status: 'pending', is_refused: false, after_id: newestListedId(row) });
  const refused = (await outbox.list()).find(({ id }) => id === referenceOf(row));
  const photo = refused?.file?.uri;
  sendingIds.add(row.id);
  const whole = photo ? { ...row, media_url: photo } : await withFile(row);
  if (!whole) {
    sendingIds.delete(row.id);
    return changeMessage(row, FAILED);
  }
  const text = whole.message.startsWith('🎤') ? '' : whole.message;
  const outcome = await send(whole, text);
  // If a photo is refused again, it stays in the queue, which may have the only copy of it.
  if (outcome.success ? !outcome.queued : !photo) await outbox.discard(referenceOf(row));
  if (outcome.success) return;
  showQuestionAlert('Retry Failed', outcome.error, [
    { text: 'Remove Message', style: 'destructive', onPress: () => removeMessage(row) },
    { text: 'Keep' },
  ]);
}

/** Ids of the messages that are shown as pending although nothing is sending them. */
async function findStuckIds(chat: ChatId): Promise<Set<number>> {
  const jobs = await outbox.list();
  const waiting = new Set(jobs.filter(({ status }) => status === 'pending').map(({ id }) => id));
  const stuck = getConversation(chat).rows.filter(
    (row) =>
      row.status === 'pending' &&
      isTempId(row.id) &&
      !sendingIds.has(row.id) &&
      !waiting.has(referenceOf(row)),
  );
  return new Set(stuck.map(({ id }) => id));
}

/** Shows the cached messages of a chat. Pending ones that nothing is sending any more are marked as failed. */
export async function openConversation(chat: ChatId): Promise<void> {
  await showStoredMessages(chat);
  if (!(await findStuckIds(chat)).size) return;
  // The queue may have sent these messages before the inbox was loaded. Check that first, because staff would write
  // a message again if it were wrongly marked as "Not sent".
  await loadMessages(chat);
  const stuck = await findStuckIds(chat);
  if (stuck.size)
    changeMessages(chat, (rows) =>
      rows.map((row) => (stuck.has(row.id) ? { ...row, status: 'failed' } : row)),
    );
}

// The queue may send a message, or learn that it was refused, long after its chat was closed.
outbox.subscribe((event) => {
  if (event.type === 'change' || event.job.page !== 'chats') return;
  const { id, params } = event.job;
  const chat = { wa_id: params?.wa_id ?? '', account_id: Number(params?.account_id) };
  const change = event.type === 'applied' ? { status: 'sent' } : FAILED;
  changeMessages(chat, (rows) =>
    rows.map((row) => (isTempId(row.id) && referenceOf(row) === id ? { ...row, ...change } : row)),
  );
  // The chat may not have been opened since the app was started.
  if (event.type === 'refused') setHasFailedMessage(chatStoreKey(chat), true);
  else if (getConversation(chat).rows.length) void reloadAfterSending(chat);
});
