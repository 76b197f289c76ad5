import vm from 'node:vm';
import { createCanvas, GlobalFonts } from '@napi-rs/canvas';

/** Labels look the same on every machine, and Hindi names have their letters. */
GlobalFonts.registerFromPath(
  'node_modules/@expo-google-fonts/noto-sans-devanagari/400Regular/NotoSansDevanagari_400Regular.ttf',
  'Roboto',
);

/**
 * Runs the scripts of print packs where there is no browser: an empty page with as much of one as they
 * use. Answers how to run a script in it; `say` hears what it posts to whoever opened the page.
 */
export function openPage(say: (text: string) => void = () => {}): (script: string) => unknown {
  const page = vm.createContext({
    btoa,
    document: { createElement: () => createCanvas(1, 1) },
    parent: { postMessage: say },
  });
  return (script) => vm.runInContext(script, page);
}
