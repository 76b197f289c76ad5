export type RichRun =
  | { kind: 'plain' | 'bold' | 'italic' | 'strike'; text: string }
  | { kind: 'link'; text: string; url: string };

const MAY_BE_RICH = /[*_~]|https?:|www\./;

/** A link ends before the signs that end a sentence. */
const LINK = /(?:https?:\/\/|www\.)[^\s<>"]*[^\s<>".,!?:;)\]}']/;

/**
 * `*bold*`, `_italic_` and `~struck~` stand for themselves within a word, across lines and beside a blank. Each
 * looks for its end through some hundred letters: a customer may send thousands that have none.
 */
const EMPHASIS = /(?<=^|[\s([{"'])([*_~])(\S|\S.{0,300}?\S)\1(?=$|[\s.,!?:;)\]}"'-])/;

/** What follows these stays as it was written: each run takes its time to draw. */
const MOST_RUNS = 500;

const RICH = new RegExp(`${LINK.source}|${EMPHASIS.source}`, 'g');

const STYLES: Record<string, 'bold' | 'italic' | 'strike'> = { '*': 'bold', _: 'italic', '~': 'strike' };

/** Splits a message's text into links, emphasis as messaging apps write it, and what stands between. */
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
    if (runs.length >= MOST_RUNS) break;
  }
  if (end < text.length || !runs.length) runs.push({ kind: 'plain', text: text.slice(end) });
  return runs;
}
