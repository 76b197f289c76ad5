type Props = { url: string };

const FILL = { position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: 'cover' } as const;

/** The browser keeps pictures by itself. */
export const Photo = ({ url }: Props) => <img key={url} src={url} alt="" decoding="async" style={FILL} />;
