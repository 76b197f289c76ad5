import decode from 'jsqr';

/** The package is CommonJS: its function is `default.default` in Node.js, and `default` in Jest. */
export const decodeQr = (decode as unknown as { default?: typeof decode }).default ?? decode;
