/** Longer messages are cut: a server's whole list of errors would push the buttons off the screen. */
const MAX_LENGTH = 300;

/**
 * A request fails in one of three ways, told apart by the error's type and never by its text: the back office refused
 * it (RefusedError), its response could not be read (UnreadableError), or there was no response (NoAnswerError).
 */
export class RefusedError extends Error {
  override name = 'RefusedError';
  readonly refused = true;
  /** HTTP status of the response. 401 means that the user's token is no longer accepted. */
  readonly status: number;
  /** The whole response body. Some refusals contain more than the reason, for example who has claimed an order. */
  readonly reply: Record<string, unknown>;

  constructor(message: string, status = 200, reply: Record<string, unknown> = { error: message }) {
    super(message.length > MAX_LENGTH ? `${message.slice(0, MAX_LENGTH).trimEnd()}…` : message);
    this.status = status;
    this.reply = reply;
  }
}

export class UnreadableError extends Error {
  override name = 'UnreadableError';
  /** HTTP status of the response; 0 if unknown. */
  readonly status: number;
  /** Text to show to the user instead of the technical message, if a client has set one. */
  userMessage = '';

  constructor(message: string, status = 0) {
    super(message);
    this.status = status;
  }
}

/**
 * There was no response. Replaces the network errors of the different JavaScript engines, whose messages mean nothing
 * to users.
 */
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

/** Whether the request may have been carried out all the same, as there was no usable response. */
export const isOutcomeUnknown = (error: unknown): boolean =>
  error instanceof NoAnswerError || error instanceof UnreadableError;

export const isUnauthorizedError = (error: unknown): boolean => isRefusal(error) && error.status === 401;

/** Whether the back office denied access (401 or 403), also when the response itself was not readable. */
export const isAccessDeniedError = (error: unknown): error is RefusedError | UnreadableError =>
  (isRefusal(error) || error instanceof UnreadableError) && [401, 403].includes(error.status);

/** A gateway sends these when it cannot reach the back office. */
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

/** The message of anything that was thrown, whichever library it comes from. */
export const rawErrorMessage = (error: unknown, otherwise = String(error)): string => {
  const message = (error as { message?: unknown } | null | undefined)?.message;
  return typeof message === 'string' && message ? message : otherwise;
};

/**
 * Error text to show to the user: the reason that the back office gave or, if it gave none, the fallback with the HTTP
 * status.
 */
export function describeError(error: unknown, fallback = 'The back office gave no proper answer'): string {
  if (error instanceof UnreadableError && error.userMessage) return error.userMessage;
  const hasNoReason = error instanceof UnreadableError || (isRefusal(error) && !error.reply.error);
  if (!hasNoReason) return rawErrorMessage(error);
  return error.status >= 400 ? `${fallback.replace(/\.$/, '')} (HTTP ${error.status})` : fallback;
}

/**
 * Whether an error was caused by the connection. Errors of other libraries do not have the types above, so their
 * message decides.
 */
export function isNetworkError(error: unknown): boolean {
  if (error === null || error === undefined || isRefusal(error)) return false;
  if (error instanceof NoAnswerError) return true;
  if (error instanceof UnreadableError) return GATEWAY_STATUSES.includes(error.status);
  const words = rawErrorMessage(error).toLowerCase();
  return NETWORK_MARKERS.some((marker) => words.includes(marker));
}
