import type { PhotoProps } from './Photo';

const FILL = { position: 'absolute', inset: 0, width: '100%', height: '100%' } as const;

/** The browser keeps pictures by itself. */
export const Photo = ({ url, label = '', whole, onError }: PhotoProps) => (
  <img
    key={url}
    src={url}
    alt={label}
    decoding="async"
    onError={onError}
    style={{ ...FILL, objectFit: whole ? 'contain' : 'cover' }}
  />
);
