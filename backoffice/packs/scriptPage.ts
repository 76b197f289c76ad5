import vm from 'node:vm';
import { createCanvas, GlobalFonts } from '@napi-rs/canvas';

/** With this font labels look the same on every machine, and Hindi names can be drawn. */
GlobalFonts.registerFromPath(
  'node_modules/@expo-google-fonts/noto-sans-devanagari/400Regular/NotoSansDevanagari_400Regular.ttf',
  'Roboto',
);

/**
 * Runs the scripts of print packs without a browser, with only the parts of a web page that they use. Returns
 * a function that runs a script there. `say` receives what the script posts to the parent page.
 */
export function openScriptPage(say: (text: string) => void = () => {}): (script: string) => unknown {
  const page = vm.createContext({
    btoa,
    document: { createElement: () => createCanvas(1, 1) },
    parent: { postMessage: say },
  });
  return (script) => vm.runInContext(script, page);
}
