export type RichRun =
  | { kind: 'plain' | 'bold' | 'italic' | 'strike'; text: string }
  | { kind: 'link'; text: string; url: string };

const MAY_BE_RICH = /[*_~]|https?:|www\./;

/** Punctuation at the end does not belong to a link. */
const LINK = /(?:https?:\/\/|www\.)[^\s<>"]*[^\s<>".,!?:;)\]}']/;

/**
 * `*bold*`, `_italic_` and `~struck out~`, except within a word. The closing sign must follow within 300 characters,
 * because a customer may send thousands of opening signs.
 */
const EMPHASIS = /(?<=^|[\s([{"'])([*_~])(\S|\S.{0,300}?\S)\1(?=$|[\s.,!?:;)\]}"'-])/;

/** Text after this many runs stays unformatted, because every run takes time to render. */
const MAX_RUNS = 500;

const RICH = new RegExp(`${LINK.source}|${EMPHASIS.source}`, 'g');

const STYLES: Record<string, 'bold' | 'italic' | 'strike'> = { '*': 'bold', _: 'italic', '~': 'strike' };

/** Splits a message's text into links, bold, italic and struck-out words, and the plain text between them. */
export function renderRich(text: string): RichRun[] {
  if (!MAY_BE_RICH.test(text)) return [{ kind: 'plain', text }];
  const runs: RichRun[] = [];
  let end = 0;
  for (const { 0: whole, 1: marker, 2: content, index } of text.matchAll(RICH)) {
    if (index > end) runs.push({ kind: 'plain', text: text.slice(end, index) });
    const style = marker && STYLES[marker];
    if (style && content) runs.push({ kind: style, text: content });
    else runs.push({ kind: 'link', text: whole, url: whole.startsWith('www.') ? `https://${whole}` : whole });
    end = index + whole.length;
    if (runs.length >= MAX_RUNS) break;
  }
  if (end < text.length || !runs.length) runs.push({ kind: 'plain', text: text.slice(end) });
  return runs;
}
