import { type PrinterSettings, textToBytes } from './labelPrinter';

const within = (value: number, most: number): number => Math.min(most, Math.max(0, value));

/** The lines that open every job for a label roll; sizes in millimetres. */
export const labelHead = (width: number, height: number, { gapMm, density }: PrinterSettings): string[] => [
  `SIZE ${width} mm,${height} mm`,
  `GAP ${within(gapMm, 10)} mm,0 mm`,
  'DIRECTION 1,0',
  'REFERENCE 0,0',
  'SHIFT 0',
  `DENSITY ${within(Math.round(density), 15)}`,
  'SPEED 3',
];

/** Whether a text can stand between quotes: the printer knows plain ASCII, and a quote would end it. */
export const isQuotable = (text: string): boolean => /^[\x20\x21\x23-\x7e]*$/.test(text);

/** The job that these lines make. */
export const tsplJob = (lines: string[]): Uint8Array =>
  textToBytes(lines.map((line) => `${line}\r\n`).join(''));
