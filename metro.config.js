const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

/**
 * A package's files run when something of theirs is first used: the first screen needs half of them.
 * The app's own run at once, as some of them register with others.
 */
const ownFiles = new Proxy({}, { has: (_, file) => !file.includes('node_modules') });

const { getTransformOptions } = config.transformer;
config.transformer.getTransformOptions = async (...build) => {
  const { transform } = await getTransformOptions(...build);
  return { transform: { ...transform, inlineRequires: { blockList: ownFiles } } };
};

module.exports = config;
