import type { PhotoProps } from './Photo';

const FILL = { position: 'absolute', inset: 0, width: '100%', height: '100%' } as const;

/** The browser keeps pictures by itself. */
export const Photo = ({ url, label = '', whole, first, onLoad, onError }: PhotoProps) => (
  <img
    key={url}
    src={url}
    alt={label}
    decoding="async"
    fetchPriority={first ? 'high' : 'auto'}
    onLoad={({ currentTarget }) =>
      onLoad?.({ width: currentTarget.naturalWidth, height: currentTarget.naturalHeight })
    }
    onError={onError}
    style={{ ...FILL, objectFit: whole ? 'contain' : 'cover' }}
  />
);
