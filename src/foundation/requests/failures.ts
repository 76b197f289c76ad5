/**
 * A request fails in one of three ways, and only the type tells which: the back office said no
 * (RefusedError), what came back could not be read (UnreadableError), or nobody answered (any other).
 */
export class RefusedError extends Error {
  override name = 'RefusedError';
  readonly refused = true;
  /** The HTTP status of the answer: 401 means that the person's token is no longer accepted. */
  readonly status: number;

  constructor(message: string, status = 200) {
    super(message);
    this.status = status;
  }
}

export class UnreadableError extends Error {
  override name = 'UnreadableError';
}

export class TimedOutError extends Error {
  override name = 'TimedOutError';
}

export const isRefusal = (error: unknown): error is RefusedError =>
  (error as { refused?: unknown } | null | undefined)?.refused === true;

export const isSignedOutRefusal = (error: unknown): boolean => isRefusal(error) && error.status === 401;

const NETWORK_MARKERS = [
  'no internet connection',
  'network request failed',
  'failed to fetch',
  'network error',
  'timeout',
  'timed out',
  'econnrefused',
  'enotfound',
  'abort',
  '503',
  '502',
  '504',
];

export const messageOf = (error: unknown): string => {
  const message = (error as { message?: unknown } | null | undefined)?.message;
  return typeof message === 'string' && message ? message : String(error);
};

/**
 * Whether a failure means that the connection is to blame. The platform's own errors have no type,
 * so their words decide; a refusal is asked for first, as "Only 1502 g left" holds a 502 too.
 */
export function isNetworkError(error: unknown): boolean {
  if (error === null || error === undefined || isRefusal(error)) return false;
  const words = messageOf(error).toLowerCase();
  return NETWORK_MARKERS.some((marker) => words.includes(marker));
}
