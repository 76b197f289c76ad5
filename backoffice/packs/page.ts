import vm from 'node:vm';
import { crc32, deflateSync } from 'node:zlib';
import { Resvg } from '@resvg/resvg-js';

const FACES = ['400Regular/Manrope_400Regular', '700Bold/Manrope_700Bold'].map(
  (face) => `node_modules/@expo-google-fonts/manrope/${face}.ttf`,
);

/** A picture file of gray dots, from four bytes for each. */
function pngOf(pixels: ArrayLike<number>, width: number, height: number): Buffer {
  const chunk = (name: string, content: Uint8Array): Buffer => {
    const body = Buffer.concat([Buffer.from(name), content]);
    const [size, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
    size.writeUInt32BE(content.length);
    sum.writeUInt32BE(crc32(body));
    return Buffer.concat([size, body, sum]);
  };
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width);
  head.writeUInt32BE(height, 4);
  head[8] = 8;
  // Each row begins with a byte that says how it is written.
  const rows = Buffer.alloc((width + 1) * height);
  for (let dot = 0; dot < width * height; dot++)
    rows[dot + Math.floor(dot / width) + 1] = pixels[dot * 4] ?? 0;
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', new Uint8Array()),
  ]);
}

/** How wide a text stands in most plain faces, in parts of its size. */
const widthOf = (words: string): number =>
  Array.from(words.replace(/\p{M}/gu, '')).reduce(
    (sum, letter) =>
      sum + (/[iljtfrI.,:;'|!()[\] ·/-]/.test(letter) ? 0.31 : /[mwMW%@]/.test(letter) ? 0.86 : 0.6),
    0,
  );

class Pen {
  font = '';
  textAlign = 'left';
  fillStyle = '';
  private parts = '';
  private readonly canvas: Canvas;

  constructor(canvas: Canvas) {
    this.canvas = canvas;
  }

  fillRect(x: number, y: number, width: number, height: number): void {
    this.parts += `<path fill="${this.fillStyle}" d="M${x} ${y}h${width}v${height}h${-width}z"/>`;
  }

  measureText = (words: string) => ({ width: widthOf(words) * parseFloat(this.font.split(' ')[1]!) });

  fillText(words: string, x: number, y: number, room = Infinity): void {
    const [weight, size] = this.font.split(' ');
    const { width } = this.measureText(words);
    const squeezed = width > room ? ` textLength="${room}" lengthAdjust="spacingAndGlyphs"` : '';
    const anchor = { left: 'start', center: 'middle', right: 'end' }[this.textAlign];
    const text = words.replace(/&/g, '&amp;').replace(/</g, '&lt;');
    this.parts += `<text x="${x}" y="${y}" font-size="${size}" font-weight="${weight}" text-anchor="${anchor}"${squeezed}>${text}</text>`;
  }

  getImageData() {
    const { width, height } = this.canvas;
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${this.parts}</svg>`;
    // Hindi names are written with whatever face this machine has for them.
    const loadSystemFonts = /\p{Script=Devanagari}/u.test(svg);
    const font = { loadSystemFonts, fontFiles: FACES, defaultFontFamily: 'Manrope' };
    // A copy of its own, so that its buffer holds nothing else.
    this.canvas.pixels = Uint8Array.from(new Resvg(svg, { font }).render().pixels);
    return { data: this.canvas.pixels };
  }

  putImageData(): void {}
}

class Canvas {
  width = 0;
  height = 0;
  pixels: Uint8Array = new Uint8Array();
  private readonly pen = new Pen(this);

  getContext = (): Pen => this.pen;

  toDataURL(): string {
    return `data:image/png;base64,${pngOf(this.pixels, this.width, this.height).toString('base64')}`;
  }
}

/**
 * Runs the scripts of print packs where there is no browser: an empty page with as much of one as they
 * use. Answers how to run a script in it; `say` hears what it posts to whoever opened the page.
 */
export function openPage(say: (text: string) => void = () => {}): (script: string) => unknown {
  const page = vm.createContext({
    btoa,
    document: { createElement: () => new Canvas() },
    parent: { postMessage: say },
  });
  return (script) => vm.runInContext(script, page);
}
