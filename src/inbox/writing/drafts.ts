import { beforeSignOut } from '../../foundation/session/session';
import { notedList } from '../../foundation/storage/notedList';

type Draft = { chat: string; text: string };

const stored = notedList<Draft>(
  '@kvr_wa_drafts',
  (draft) => typeof draft?.chat === 'string' && typeof draft.text === 'string',
);
void stored.load();

/** One write for a word being typed. */
const PAUSE_MS = 400;
let writing: ReturnType<typeof setTimeout> | undefined;
const typed = new Map<string, string>();

function write(): void {
  clearTimeout(writing);
  writing = undefined;
  const news = [...typed];
  typed.clear();
  stored.alter((drafts) => [
    ...drafts.filter(({ chat }) => !news.some(([key]) => key === chat)),
    ...news.filter(([, text]) => text).map(([chat, text]) => ({ chat, text })),
  ]);
}

/** What was begun in a chat and neither sent nor deleted: people look into another one for what they want to write. */
export const draftOf = (chat: string): string =>
  typed.get(chat) ?? stored.now().find((draft) => draft.chat === chat)?.text ?? '';

export function keepDraft(chat: string, text: string): void {
  typed.set(chat, text);
  writing ??= setTimeout(write, PAUSE_MS);
}

beforeSignOut.add(() => {
  typed.clear();
  stored.alter(() => []);
});
