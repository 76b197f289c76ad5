/** Nobody reads more of a reason: a server's whole list of errors would push the buttons off the screen. */
const LONGEST = 300;

/**
 * A request fails in one of three ways, and only the type tells which: the back office said no
 * (RefusedError), what came back could not be read (UnreadableError), or nobody answered (NoAnswerError).
 */
export class RefusedError extends Error {
  override name = 'RefusedError';
  readonly refused = true;
  /** The HTTP status of the answer: 401 means that the person's token is no longer accepted. */
  readonly status: number;
  /** The whole answer: some refusals say more than why, such as who holds an order. */
  readonly reply: Record<string, unknown>;

  /** Without an answer of its own, the message is what the back office said. */
  constructor(message: string, status = 200, reply: Record<string, unknown> = { error: message }) {
    super(message.length > LONGEST ? `${message.slice(0, LONGEST).trimEnd()}…` : message);
    this.status = status;
    this.reply = reply;
  }
}

export class UnreadableError extends Error {
  override name = 'UnreadableError';
  /** The HTTP status of the answer, where there was one. */
  readonly status: number;
  /** What people are told, where a client has words for it. */
  words = '';

  constructor(message: string, status = 0) {
    super(message);
    this.status = status;
  }
}

/** Every engine has words of its own for a lost line, and none of them are for people. */
export class NoAnswerError extends Error {
  override name = 'NoAnswerError';

  constructor(message = 'Network error. Check your connection.', options?: ErrorOptions) {
    super(message, options);
  }
}

export class TimedOutError extends NoAnswerError {
  override name = 'TimedOutError';
}

export const isRefusal = (error: unknown): error is RefusedError =>
  (error as { refused?: unknown } | null | undefined)?.refused === true;

/** Nobody can say whether it was carried out. */
export const isUnanswered = (error: unknown): boolean =>
  error instanceof NoAnswerError || error instanceof UnreadableError;

export const isSignedOutRefusal = (error: unknown): boolean => isRefusal(error) && error.status === 401;

/** Whether the back office keeps something from this person, in whatever form it says so. */
export const isDenial = (error: unknown): error is RefusedError | UnreadableError =>
  (isRefusal(error) || error instanceof UnreadableError) && [401, 403].includes(error.status);

/** A gateway answers with these for a back office that it cannot reach. */
const GATEWAY_STATUSES = [502, 503, 504];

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

/** An error's own words, whichever library made it. */
export const messageOf = (error: unknown, otherwise = String(error)): string => {
  const message = (error as { message?: unknown } | null | undefined)?.message;
  return typeof message === 'string' && message ? message : otherwise;
};

/** What to tell the person: the back office's reason or, where its answer gives none, what went wrong here. */
export function reasonOf(error: unknown, fallback = 'The back office gave no proper answer'): string {
  if (error instanceof UnreadableError && error.words) return error.words;
  const isMute = error instanceof UnreadableError || (isRefusal(error) && !error.reply.error);
  if (!isMute) return messageOf(error);
  return error.status >= 400 ? `${fallback.replace(/\.$/, '')} (HTTP ${error.status})` : fallback;
}

/**
 * Whether a failure means that the connection is to blame. Errors of other libraries have none of the
 * types above, so their words decide.
 */
export function isNetworkError(error: unknown): boolean {
  if (error === null || error === undefined || isRefusal(error)) return false;
  if (error instanceof NoAnswerError) return true;
  if (error instanceof UnreadableError) return GATEWAY_STATUSES.includes(error.status);
  const words = messageOf(error).toLowerCase();
  return NETWORK_MARKERS.some((marker) => words.includes(marker));
}
