import { globSync } from 'node:fs';
import { basename, join } from 'node:path';
import { createCanvas, GlobalFonts } from '@napi-rs/canvas';
import type { Display } from './display.ts';
import type { View } from './screen.ts';

/** A part of a text in one font. Sizes are in pixels, because Android lays out texts in whole pixels. */
type Run = { text: string; family: string; size: number; spacing: number; lineHeight: number };

export type TextLayout = {
  /** In dp. */
  width: number;
  height: number;
  lines: string[];
  /** Whether the end of the text is missing, because only some lines are shown. */
  isCut: boolean;
  /** A word that is broken over two lines. */
  brokenWord?: string;
};

/** Android draws characters that a font lacks in its own fonts. */
const HINDI = 'NotoSansDevanagari_500Medium';
/** The width of an emoji, which only phones have a font for, and of an icon, in font sizes. */
const EMOJI_WIDTH = 1.245;
const ICON_WIDTH = 1;
const PICTURES = /\p{Extended_Pictographic}(?:\p{Emoji_Modifier}|\uFE0F)*/gu;
const ICONS = /[\uE000-\uF8FF\u{F0000}-\u{FFFFF}]/gu;

const files = new Map(
  globSync('node_modules/@expo-google-fonts/*/*/*.ttf', { cwd: join(import.meta.dirname, '../..') }).map(
    (file) => [basename(file, '.ttf'), join(import.meta.dirname, '../..', file)],
  ),
);
const canvas = createCanvas(1, 1).getContext('2d');
const registered = new Set<string>();
const widths = new Map<string, number>();
const heights = new Map<string, number>();

/** Measures in 100 pixels, because a font's proportions are the same in all sizes. */
function selectFont(family: string): void {
  for (const name of [family, HINDI]) {
    if (!registered.has(name) && files.has(name)) GlobalFonts.registerFromPath(files.get(name)!, name);
    registered.add(name);
  }
  canvas.font = `100px ${files.has(family) ? family : 'Manrope_400Regular'}, ${HINDI}`;
}

/** In pixels. */
export function widthOf(text: string, { family, size, spacing }: Run): number {
  const key = `${family} ${text}`;
  let width = widths.get(key);
  if (width === undefined) {
    const pictures = text.match(PICTURES)?.length ?? 0;
    const icons = text.match(ICONS)?.length ?? 0;
    selectFont(family);
    const letters = canvas.measureText(text.replace(PICTURES, '').replace(ICONS, '')).width / 100;
    width = letters + pictures * EMOJI_WIDTH + icons * ICON_WIDTH;
    widths.set(key, width);
  }
  return width * size + spacing * text.length;
}

function heightOf({ family, size, lineHeight }: Run): number {
  if (lineHeight) return lineHeight;
  let height = heights.get(family);
  if (height === undefined) {
    selectFont(family);
    const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = canvas.measureText('x');
    height = (ascent + descent) / 100;
    heights.set(family, height);
  }
  return Math.ceil(height * size);
}

/** Font sizes follow the phone's setting up to the text's own limit (PixelUtil.kt, TextAttributeProps.kt). */
function pixels(size: number, props: View['props'], { density, fontScale }: Display): number {
  const { allowFontScaling, maxFontSizeMultiplier: limit } = props as Record<string, number | undefined>;
  const scale = allowFontScaling === (false as unknown) ? 1 : fontScale;
  return Math.ceil(size * density * (limit && limit >= 1 ? Math.min(scale, limit) : scale));
}

/** The parts of a text view, each with the style that it has or inherits. */
export function runsOf(text: View, display: Display, inherited: View['props'] = {}): Run[] {
  const own = Object.entries(text.props).filter(([, value]) => value !== null && value !== undefined);
  const props = { ...inherited, ...Object.fromEntries(own) };
  if (text.name === 'RCTRawText' || text.name === 'AndroidTextInput') {
    const { fontFamily, fontSize = 14, letterSpacing = 0, lineHeight } = props as Record<string, number>;
    return [
      {
        text: String(text.props.text ?? ''),
        family: String(fontFamily),
        size: pixels(fontSize, props, display),
        spacing: letterSpacing * display.density,
        lineHeight: lineHeight ? pixels(lineHeight, props, display) : 0,
      },
    ];
  }
  const { fontFamily, fontSize, letterSpacing, lineHeight, allowFontScaling, maxFontSizeMultiplier } = props;
  const style = { fontFamily, fontSize, letterSpacing, lineHeight, allowFontScaling, maxFontSizeMultiplier };
  return text.children.flatMap((child) => runsOf(child, display, style));
}

/** Android may begin a new line after spaces, hyphens and slashes. */
const PIECES = /\n|(?:[^\s\-–—/]|\u00A0)*[-–—/]+|(?:[^\s\-–—/]|\u00A0)+[^\S\n\u00A0]*|[^\S\n]+/g;

/** Lays out a text in lines, as TextLayoutManager.kt does. `width` is in dp, and may be infinite. */
export function layOutText(runs: Run[], width: number, maxLines: number, display: Display): TextLayout {
  const room = Math.floor(width * display.density + 0.01);
  // A single line ends in "…" where there is no more room, also within a word.
  const mayWrap = maxLines !== 1;
  const lines: string[] = [''];
  const lineWidths = [0];
  const lineHeights = [0];
  let brokenWord: string | undefined;
  let at = 0;
  /** The widths that the text would have without wrapping, up to here. */
  let [paragraph, widestParagraph] = [0, 0];
  const begin = (): void => {
    lines.push('');
    lineWidths.push(0);
    lineHeights.push(0);
    at = 0;
  };
  const add = (text: string, run: Run): void => {
    const line = lines.length - 1;
    lines[line] += text;
    // Spaces at the end of a line need no room.
    lineWidths[line] = Math.max(lineWidths[line]!, at + widthOf(text.trimEnd(), run));
    lineHeights[line] = Math.max(lineHeights[line]!, heightOf(run));
    at += widthOf(text, run);
    widestParagraph = Math.max(widestParagraph, paragraph + widthOf(text.trimEnd(), run));
    paragraph += widthOf(text, run);
  };
  for (const run of runs) {
    if (!run.text) lineHeights[lines.length - 1] ||= heightOf(run);
    for (const [piece] of run.text.matchAll(PIECES)) {
      if (piece === '\n') {
        add('', run);
        begin();
        paragraph = 0;
        lineHeights[lines.length - 1] = heightOf(run);
        continue;
      }
      const word = piece.trimEnd();
      if (mayWrap && at && at + widthOf(word, run) > room) begin();
      if (!mayWrap || widthOf(word, run) <= room) {
        add(piece, run);
        continue;
      }
      // Even a line of its own is too narrow for this word.
      if ([...word].length > 1) brokenWord ??= word;
      for (const letter of piece) {
        if (at && at + widthOf(letter, run) > room) begin();
        add(letter, run);
      }
    }
  }
  const shown = maxLines ? Math.min(maxLines, lines.length) : lines.length;
  const height = lineHeights.slice(0, shown).reduce((sum, one) => sum + one, 0);
  return {
    width: Math.min(Math.ceil(widestParagraph), room) / display.density,
    height: height / display.density,
    lines: lines.slice(0, shown),
    isCut: shown < lines.length || Math.max(...lineWidths) > room + 1,
    brokenWord,
  };
}
