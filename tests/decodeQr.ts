import decode from 'jsqr';

/** The package is CommonJS: to Node.js its function is the default of its default, to Jest it is not. */
export const decodeQr = (decode as unknown as { default?: typeof decode }).default ?? decode;
