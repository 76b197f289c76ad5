import regular from '@expo-google-fonts/noto-sans-devanagari/400Regular/NotoSansDevanagari_400Regular.ttf';
import medium from '@expo-google-fonts/noto-sans-devanagari/500Medium/NotoSansDevanagari_500Medium.ttf';
import semi from '@expo-google-fonts/noto-sans-devanagari/600SemiBold/NotoSansDevanagari_600SemiBold.ttf';
import bold from '@expo-google-fonts/noto-sans-devanagari/700Bold/NotoSansDevanagari_700Bold.ttf';

const LETTERS: Record<number, unknown> = { 400: regular, 500: medium, 600: semi, 700: bold };
const HINDI = { unicodeRange: 'U+0900-097F, U+A8E0-A8FF' };

/**
 * Adds Hindi letters of each weight, which neither the page's fonts nor many computers have. The browser downloads a
 * weight when the page first needs it.
 */
export function addHindiFont(faces: Record<string, number>): void {
  if (!globalThis.document?.fonts) return;
  for (const [face, weight] of Object.entries(faces))
    document.fonts.add(new FontFace(face, `url(${JSON.stringify(String(LETTERS[weight]))})`, HINDI));
}
