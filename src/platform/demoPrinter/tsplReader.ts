import { create as qrCode } from 'qrcode';
import { code128 } from './code128';

export type PrintedLabel = {
  /** An SVG picture of the label, with eight units for each millimetre. */
  picture: string;
  widthMm: number;
  heightMm: number;
  copies: number;
};

/** The printer's built-in fonts, with the width and height of a letter in dots. */
const FONTS: Record<string, [number, number]> = {
  1: [8, 12],
  2: [12, 20],
  3: [16, 24],
  4: [24, 32],
  5: [32, 48],
};

const escaped = (text: string): string => text.replace(/&/g, '&amp;').replace(/</g, '&lt;');
const block = (x: number, y: number, width: number, height: number): string =>
  `M${x} ${y}h${width}v${height}h${-width}z`;
const black = (path: string): string => `<path d="${path}"/>`;

/** Draws a command as SVG. `words` is the command's last value, which is its text if it has one. */
type Draw = (numbers: number[], values: string[], words: string) => string;

const text: Draw = ([x = 0, y = 0, , , wide = 1, high = 1], [, , font = ''], words) => {
  const [width, height] = FONTS[font] ?? [16, 24];
  const size = height * high;
  return `<text x="${x}" y="${y + size * 0.8}" font-size="${size}" textLength="${width * wide * words.length}" lengthAdjust="spacingAndGlyphs" xml:space="preserve">${escaped(words)}</text>`;
};

const barcode: Draw = ([x = 0, y = 0, , height = 0, , , module = 0], _values, words) => {
  let at = x;
  const bars = code128(words).map((width, index) => {
    const bar = index % 2 ? '' : block(at, y, width * module, height);
    at += width * module;
    return bar;
  });
  return black(bars.join(''));
};

const qr: Draw = ([x = 0, y = 0, , cell = 0], [, , level], words) => {
  const { size, data } = qrCode(words, { errorCorrectionLevel: level as 'M' }).modules;
  const cells = Array.from(data, (dark, at) =>
    dark ? block(x + (at % size) * cell, y + Math.floor(at / size) * cell, cell, cell) : '',
  );
  return black(cells.join(''));
};

const frame: Draw = ([left = 0, top = 0, right = 0, bottom = 0, line = 0]) =>
  `<rect x="${left + line / 2}" y="${top + line / 2}" width="${right - left - line}" height="${bottom - top - line}" fill="none" stroke="#000" stroke-width="${line}"/>`;

const DRAW_COMMANDS: Record<string, Draw> = {
  BAR: ([x = 0, y = 0, width = 0, height = 0]) => black(block(x, y, width, height)),
  BOX: frame,
  TEXT: text,
  BARCODE: barcode,
  QRCODE: qr,
};

/** Draws a bitmap with eight dots in each byte, where a 0 is black. */
function bitmap(x: number, y: number, bytesWide: number, data: number[]): string {
  const width = bytesWide * 8;
  const rows = data.length / bytesWide;
  const isBlack = (dot: number, row: number): boolean =>
    !((data[row * bytesWide + (dot >> 3)]! >> (7 - (dot & 7))) & 1);
  let path = '';
  for (let row = 0; row < rows; row++) {
    for (let dot = 0; dot < width; dot++) {
      if (!isBlack(dot, row)) continue;
      const start = dot;
      while (dot < width && isBlack(dot, row)) dot++;
      path += block(x + start, y + row, dot - start, 1);
    }
  }
  return black(path);
}

/** Splits a command's values. Texts are quoted. */
const valuesOf = (line: string): string[] =>
  (line.match(/"[^"]*"|[^,]+/g) ?? []).map((value) => value.trim().replace(/^"|"$/g, ''));

function* read(onLabel: (label: PrintedLabel) => void): Generator<void, never, number> {
  let [widthMm, heightMm] = [50, 25];
  let drawn: string[] = [];
  const print = (copies: number): void =>
    onLabel({
      picture: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${widthMm * 8} ${heightMm * 8}" font-family="monospace"><path fill="#fff" d="M0 0h9999v9999h-9999z"/>${drawn.join('')}</svg>`,
      widthMm,
      heightMm,
      copies,
    });
  for (;;) {
    let line = '';
    for (let byte = yield; byte !== 10; byte = yield) {
      line += String.fromCharCode(byte);
      // The bitmap follows on the same line, and may contain line breaks.
      if (/^BITMAP (\d+,){5}$/.test(line)) break;
    }
    const [, command = '', rest = ''] = /^(\w+) ?(.*)/.exec(line) ?? [];
    const values = valuesOf(rest);
    const numbers = values.map(parseFloat);
    const [first = 0, second = 1, bytesWide = 0, rows = 0] = numbers;
    const draw = DRAW_COMMANDS[command];
    if (draw) drawn.push(draw(numbers, values, values.at(-1) ?? ''));
    else if (command === 'SIZE') [widthMm, heightMm] = [first, second];
    else if (command === 'CLS') drawn = [];
    else if (command === 'PRINT') print(first * second);
    else if (command === 'BITMAP') {
      const data: number[] = [];
      while (data.length < bytesWide * rows) data.push(yield);
      drawn.push(bitmap(first, second, bytesWide, data));
    }
  }
}

/**
 * Returns a function that reads a printer's bytes in packets of any size. `onLabel` is called for each print
 * command.
 */
export function tsplReader(onLabel: (label: PrintedLabel) => void): (bytes: Uint8Array) => void {
  const reader = read(onLabel);
  reader.next(0);
  return (bytes) => {
    for (const byte of bytes) reader.next(byte);
  };
}
