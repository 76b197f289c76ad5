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

class Picture {
  svg = '';
  onload = (): void => {};

  set src(address: string) {
    this.svg = decodeURIComponent(address.slice(address.indexOf(',') + 1));
    queueMicrotask(() => this.onload());
  }
}

class Canvas {
  width = 0;
  height = 0;
  private pixels: Uint8Array = new Uint8Array();

  getContext() {
    return {
      drawImage: ({ svg }: Picture): void => {
        // Hindi names are written with whatever face this machine has for them.
        const loadSystemFonts = /\p{Script=Devanagari}/u.test(svg);
        const font = { loadSystemFonts, fontFiles: FACES, defaultFontFamily: 'Manrope' };
        // A copy of its own, so that its buffer holds nothing else.
        this.pixels = Uint8Array.from(new Resvg(svg, { font }).render().pixels);
      },
      getImageData: () => ({ data: this.pixels }),
      putImageData(): void {},
    };
  }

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
    Image: Picture,
    document: { createElement: () => new Canvas() },
    parent: { postMessage: say },
  });
  return (script) => vm.runInContext(script, page);
}
