import { transliterateHindi } from '../../foundation/texts/transliterateHindi';

/** Different names for the same goods, one line for each product. The first word of a line replaces the others. */
const SYNONYMS = `
badam almond almonds badaam
kaju cashew cashews kaaju
kismis raisin raisins kishmish kishmis kismish
munakka munaka
anjir fig figs anjeer
walnut walnuts akhrot akhroat akrot
khajur date dates khajoor
jardalu apricot apricots khumani
pista pistachio pistachios
sing peanut peanuts groundnut moongfali mungfali shing
elaichi cardamom elachi ilaichi ilachi
kesar saffron keshar
makhana foxnut makhane
khaskhas poppy khuskhus
charoli chironji
khopra coconut copra kopra nariyal
gud jaggery gur
variyali fennel saunf sounf bariyali
til sesame
alsi flax flaxseed linseed
prunes prune
cranberry cranberries
blueberry blueberries
misri mishri mishree sugarcandy
laving clove cloves lavang laung
honey shahad madh
ghee ghi
chocolate choco choclate`;

const KEY_OF = new Map(
  SYNONYMS.trim()
    .split('\n')
    .map((line) => line.split(' '))
    .flatMap(([key = '', ...written]) => written.map((word) => [word, key] as const)),
);

const LETTERS: Record<string, string> = { '0': 'o', '1': 'l', '5': 's', '8': 'b' };

/**
 * Replaces digits that are probably misread letters, as in "a1m0nd". A word with fewer than three letters is a code
 * and stays as it is.
 */
export const ocrFix = (word: string): string =>
  /\d/.test(word) && /([a-z].*){3}/.test(word) ? word.replace(/[0158]/g, (digit) => LETTERS[digit]!) : word;

/** Replacements that make similar spellings equal, applied in this order. */
const SOUNDS: [written: RegExp, as: string][] = [
  [/rn/g, 'm'],
  [/ph/g, 'f'],
  [/ck/g, 'k'],
  [/q/g, 'k'],
  [/x/g, 'ks'],
  [/z/g, 'j'],
  [/w/g, 'v'],
  [/([bcdgjklpstv])h/g, '$1'],
  [/[ye]/g, 'i'],
  [/o/g, 'u'],
  [/(.)\1+/g, '$1'],
];

function soundOf(word: string): string {
  const read = ocrFix(transliterateHindi(word) || word);
  if (!/^[a-z]+$/.test(read)) return read;
  const key = SOUNDS.reduce((text, [written, as]) => text.replace(written, as), KEY_OF.get(read) ?? read);
  return key.length > 4 ? key.replace(/s$/, '') : key;
}

/** Cached keys: a thousand products share some hundred words. */
const cachedKeys = new Map<string, string>();

/**
 * Phonetic key of a word, which is the same for other spellings and names: "khajoor" and "dates" are both "kajur".
 */
export function phonKey(word: string): string {
  let key = cachedKeys.get(word);
  if (key === undefined) cachedKeys.set(word, (key = soundOf(word)));
  return key;
}
