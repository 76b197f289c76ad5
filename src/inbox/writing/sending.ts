import { askStaff, tellFailure } from '../../foundation/alerts/alertStore';
import { newJobId, outbox } from '../../foundation/offline/outbox';
import type { Outcome } from '../../foundation/requests/outcome';
import { haptics } from '../../platform/haptics';
import { type ChatMessage, isTempId } from '../chatRecords';
import { type ChatRow, newTempId, NOT_LISTED } from '../conversation';
import {
  type ChatId,
  changeRow,
  changeRows,
  conversationOf,
  loadMessages,
  loadSent,
  newestListed,
  readStored,
} from '../conversations';
import { type MediaFile, sendWhatsAppMedia, sendWhatsAppMessage } from '../inboxClient';
import { clock } from '../../platform/clock';

// Whatever becomes of a message is noted in its own chat, whichever is open by then.

const FAILED: Partial<ChatRow> = { status: 'failed', after_id: NOT_LISTED };

/** Rows that are being sent at this moment. */
const underWay = new Set<number>();

/** By which the back office knows a row: a second try is no second message. */
const referenceOf = ({ id, client_ref }: ChatRow): string => client_ref ?? `wa-${id}`;

/** Shows a message at once, before the back office has it. */
function show(chat: ChatId, said: Partial<ChatRow>): ChatRow {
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
    after_id: newestListed(chat),
    ...said,
  };
  changeRows(chat, (rows) => [...rows, row]);
  return row;
}

async function send(row: ChatRow, caption = ''): Promise<Outcome<{ queued: boolean }>> {
  const { id, wa_id, account_id, message, media_url, mime_type, file_name } = row;
  const reference = referenceOf(row);
  underWay.add(id);
  const outcome = await (media_url
    ? sendWhatsAppMedia(
        wa_id,
        { uri: media_url, name: file_name, type: mime_type ?? undefined },
        caption,
        account_id,
        reference,
      )
    : sendWhatsAppMessage(wa_id, message, account_id, row.reply_to_id, reference));
  underWay.delete(id);
  if (!outcome.success) changeRow(row, FAILED);
  else if (outcome.queued) haptics.warning();
  else {
    changeRow(row, { status: 'sent' });
    void loadSent(row);
  }
  return outcome;
}

/** `answered` is the message that the text replies to. Answers whether it has gone out, or will. */
export async function sendText(chat: ChatId, text: string, answered?: ChatMessage | null): Promise<boolean> {
  const message = text.trim();
  if (!message) return false;
  haptics.light();
  const reply = answered && {
    reply_text: answered.message || 'Quoted Message',
    reply_to_id: answered.id,
  };
  const outcome = await send(show(chat, { message, ...reply }));
  if (!outcome.success) tellFailure('Send Failed', outcome.error);
  return outcome.success;
}

/** The first text to a number. One that is refused leaves no chat behind. */
export async function sendFirstText(chat: ChatId, text: string): Promise<Outcome> {
  const row = show(chat, { message: text.trim() });
  const outcome = await send(row);
  if (!outcome.success) removeRow(row);
  return outcome;
}

const removeRow = (row: ChatRow): void => changeRows(row, (rows) => rows.filter(({ id }) => id !== row.id));

const VOICE_NOTE = '🎤 [Voice Note]';

/** Sends a file from the phone. One that is refused stays in the chat and can be sent again. */
export async function sendMedia(
  chat: ChatId,
  { uri, name, type }: MediaFile,
  as: 'image' | 'document' | 'audio' = 'image',
): Promise<void> {
  const isVoice = as === 'audio';
  const row = show(chat, {
    message: isVoice ? VOICE_NOTE : '',
    msg_type: as,
    media_url: uri,
    mime_type: type ?? null,
    file_name: name,
  });
  await send(row, isVoice ? '🎤 Voice Note' : '');
}

/** Sends a message again that has failed. */
export async function retry(message: ChatMessage): Promise<void> {
  const row = conversationOf(message).rows.find(({ id }) => id === message.id);
  if (row?.status !== 'failed') return;
  haptics.light();
  changeRow(row, { status: 'pending', after_id: newestListed(row) });
  // One that was refused later waits there for somebody's decision, which this is.
  const discard = (): Promise<unknown> => outbox.discard(referenceOf(row));
  const refused = (await outbox.list()).find(({ id }) => id === referenceOf(row));
  const photo = refused?.file?.uri;
  const text = row.message.startsWith('🎤') ? '' : row.message;
  const outcome = await send({ ...row, media_url: photo ?? row.media_url }, text);
  // Refused again, a photo may have its only copy there.
  if (outcome.success ? !outcome.queued : !photo) await discard();
  if (outcome.success) return;
  askStaff('Retry Failed', outcome.error, [
    {
      text: 'Remove Message',
      style: 'destructive',
      onPress: () => {
        removeRow(row);
        void discard();
      },
    },
    { text: 'Keep' },
  ]);
}

/** Messages of a chat that seem to wait, while neither this run nor the queue sends them. */
async function stuckIn(chat: ChatId): Promise<Set<number>> {
  const jobs = await outbox.list();
  const waiting = new Set(jobs.filter(({ status }) => status === 'pending').map(({ id }) => id));
  const stuck = conversationOf(chat).rows.filter(
    (row) =>
      row.status === 'pending' && isTempId(row.id) && !underWay.has(row.id) && !waiting.has(referenceOf(row)),
  );
  return new Set(stuck.map(({ id }) => id));
}

/** Shows what the phone has kept of a chat. Nothing waits for ever: what nobody sends any more has failed. */
export async function openConversation(chat: ChatId): Promise<void> {
  await readStored(chat);
  if (!(await stuckIn(chat)).size) return;
  // The queue may have sent it before there was an inbox to tell: whoever reads "Not sent" writes it again.
  await loadMessages(chat);
  const stuck = await stuckIn(chat);
  if (stuck.size)
    changeRows(chat, (rows) => rows.map((row) => (stuck.has(row.id) ? { ...row, status: 'failed' } : row)));
}

// The queue may send a message, or hear that it is refused, long after its chat was left.
outbox.subscribe((event) => {
  if (event.type === 'change' || event.job.page !== 'chats') return;
  const { id, params } = event.job;
  const chat = { wa_id: params?.wa_id ?? '', account_id: Number(params?.account_id) };
  const change = event.type === 'applied' ? { status: 'sent' } : FAILED;
  changeRows(chat, (rows) =>
    rows.map((row) => (isTempId(row.id) && referenceOf(row) === id ? { ...row, ...change } : row)),
  );
  if (event.type === 'applied' && conversationOf(chat).rows.length) void loadSent(chat);
});
