import { JSON_ROOT } from '../foundation/config';
import { type ApiEnvelope, quietRequest, readEnvelope, readText } from '../foundation/requests/transport';
import { authHeaders } from '../foundation/session/token';

/** The back office's ads service, which speaks to Meta and Google. */
export const ADS_BASE_URL = `${JSON_ROOT}/whatsapp-engine/ads`;

type AdsRequest = {
  /** POST where there is a body, else GET. */
  method?: string;
  body?: object;
  timeoutMs?: number;
  /** A reply of `success: false` that names no reason is content too. */
  isLenient?: boolean;
  /** Nobody reads the reply, so it may be empty. Anything else than JSON still says nothing. */
  mayBeEmpty?: boolean;
};

/**
 * One JSON exchange with the ads service, answered whole: its replies carry their content beside
 * `success`, which may be missing. A slow ad platform says nothing about the shop's connection, so the
 * online flag stays as it is. Changes go this way too and not through `write`: the service keeps no references, so whoever
 * has no answer looks at the platforms whether it was done (`carriedOut`).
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
  const reply = await quietRequest(
    ADS_BASE_URL + path,
    { method, headers, ...(body && { body: JSON.stringify(body) }) },
    async (response) => {
      const { status, ok } = response;
      const text = await readText(response);
      if (mayBeEmpty && ok && !text) return {};
      return readEnvelope(
        { status, ok, text: async () => text },
        '',
        ({ success, error }) => ok && (success !== false || (isLenient && !error)),
      );
    },
    timeoutMs,
  );
  return reply as ApiEnvelope & Partial<T>;
}
