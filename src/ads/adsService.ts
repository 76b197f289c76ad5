import { JSON_API_URL } from '../foundation/config';
import {
  type ApiEnvelope,
  readEnvelope,
  readResponseText,
  requestWithoutNetStatus,
} from '../foundation/requests/transport';
import { isTruthyFlag } from '../foundation/records/rows';
import { authHeaders } from '../foundation/session/token';

/** URL of the back office's ads service, which talks to Meta and Google. */
export const ADS_BASE_URL = `${JSON_API_URL}/whatsapp-engine/ads`;

type AdsRequest = {
  /** POST if there is a body, otherwise GET. */
  method?: string;
  body?: object;
  timeoutMs?: number;
  /** Also accepts a reply with `success: false`, if it has no `error`. */
  isLenient?: boolean;
  /** Also accepts an empty reply, for requests whose reply is not used. Any other reply has to be JSON. */
  mayBeEmpty?: boolean;
};

/**
 * Sends a request to the ads service. Returns the whole reply, because its fields are next to `success` and not in
 * `data`. A time-out does not mark the phone as offline, because the ad platforms are slow. Changes are sent this
 * way too, and not through `write`, because the service does not recognise repeated requests. If no answer comes,
 * the caller reads from the platforms whether the change was made.
 */
export async function adsFetch<T>(
  path: string,
  {
    body,
    method = body ? 'POST' : 'GET',
    timeoutMs = 6_000,
    isLenient = false,
    mayBeEmpty = false,
  }: AdsRequest = {},
): Promise<ApiEnvelope & Partial<T>> {
  const headers = { ...(await authHeaders()), 'Content-Type': 'application/json' };
  const reply = await requestWithoutNetStatus(
    ADS_BASE_URL + path,
    { method, headers, ...(body && { body: JSON.stringify(body) }) },
    async (response) => {
      const { status, ok } = response;
      const text = await readResponseText(response);
      if (mayBeEmpty && ok && !text) return {};
      return readEnvelope(
        { status, ok, text: async () => text },
        '',
        ({ success, error }) => ok && (isTruthyFlag(success ?? true) || (isLenient && !error)),
      );
    },
    timeoutMs,
  );
  return reply as ApiEnvelope & Partial<T>;
}
