const { getDefaultConfig } = require('expo/metro-config');
const { backOfficeOfPhones } = require('./modules/backOfficeOfPhones.cjs');

const config = getDefaultConfig(__dirname);

/**
 * What a package's file imports by name runs when it is first used: the first screen needs half of it. So
 * it is with the phone services, and nobody misses a native library that the installed package lacks
 * before it is needed. The app's other files run their imports at once, as some register with others.
 */
const ownFiles = new Proxy({}, { has: (_, file) => !/node_modules|src.platform/.test(file) });

const { getTransformOptions } = config.transformer;
config.transformer.getTransformOptions = async (...build) => {
  const [, { dev, platform }] = build;
  if (platform === 'android' && !dev) backOfficeOfPhones();
  const { transform } = await getTransformOptions(...build);
  return { transform: { ...transform, inlineRequires: { blockList: ownFiles } } };
};

config.transformer.babelTransformerPath = require.resolve('./scripts/phoneLetters.cjs');

module.exports = config;
