/**
 * Shows in a browser what people see who have chosen larger letters on their phone. Android enlarges all texts by
 * itself, browsers do not, so react-native-web is changed while it is built. `localStorage.letters = 1.3` then
 * enlarges all texts after a reload, and they take up as much room as on a phone.
 */
const upstream = require(
  require.resolve('@expo/metro-config/babel-transformer', { paths: [require.resolve('expo/package.json')] }),
);

const SCALE = `
var LETTERS = typeof localStorage === 'undefined' ? 1 : Number(localStorage.getItem('letters')) || 1;`;

const LARGER = `${SCALE}
function letters(props, nested) {
  if (LETTERS === 1) return null;
  var style = StyleSheet.flatten(props.style) || {};
  return [!nested && room(style, props), grown(style, props, nested)];
}
function room(style, props) {
  if ('placeholder' in props || 'onChangeText' in props) return style.minWidth === undefined && { minWidth: 0 };
  var gives = style.flexShrink !== undefined || style.flex !== undefined || style.position === 'absolute';
  return !gives && { flexShrink: 0, maxWidth: style.maxWidth ?? '100%' };
}
function grown(style, props, nested) {
  if (props.allowFontScaling === false) return null;
  var scale = props.maxFontSizeMultiplier >= 1 ? Math.min(LETTERS, props.maxFontSizeMultiplier) : LETTERS;
  var sizes = {};
  var size = style.fontSize ?? (nested ? undefined : 14);
  if (typeof size === 'number') sizes.fontSize = size * scale;
  if (typeof style.lineHeight === 'number') sizes.lineHeight = style.lineHeight * scale;
  if (typeof style.letterSpacing === 'number') sizes.letterSpacing = style.letterSpacing * scale;
  return sizes;
}`;

/**
 * The changes to each file of react-native-web: the text to replace, its replacement, and code to add at the end.
 */
const CHANGES = {
  Text: ['props.style, selectable', 'props.style, letters(props, hasTextAncestor), selectable', LARGER],
  TextInput: ['props.style, caretHidden', 'props.style, letters(props, false), caretHidden', LARGER],
  Dimensions: ['fontScale: 1', 'fontScale: LETTERS', SCALE],
};

function changed(file, src) {
  const change = CHANGES[/react-native-web.dist.exports.(\w+).index\.js$/.exec(file)?.[1]];
  if (!change) return src;
  const [from, to, more] = change;
  if (!src.includes(from)) throw new Error(`${file} is not what it was: the letters would stay small.`);
  return src.replaceAll(from, to) + more;
}

module.exports = {
  ...upstream,
  transform: (file) => upstream.transform({ ...file, src: changed(file.filename, file.src) }),
};
