import { JSON_ROOT } from '../foundation/config';
import { type ApiEnvelope, quietRequest, readEnvelope } from '../foundation/requests/transport';
import { authHeaders } from '../foundation/session/token';

/** The back office's ads service, which speaks to Meta and Google. */
export const ADS_BASE_URL = `${JSON_ROOT}/whatsapp-engine/ads`;

const TIMEOUT_MS = 6_000;

/**
 * One JSON exchange with the ads service, answered whole: its replies carry their content beside
 * `success`, and one without `success` or without a reason is content too. A slow ad platform says
 * nothing about the shop's connection, so the online flag stays as it is.
 */
export async function adsFetch<T>(path: string, init: RequestInit = {}): Promise<ApiEnvelope & Partial<T>> {
  const headers = { ...(await authHeaders()), 'Content-Type': 'application/json', ...init.headers };
  const reply = await quietRequest(
    ADS_BASE_URL + path,
    { ...init, headers },
    (response) =>
      readEnvelope(response, '', ({ success, error }) => response.ok && (success !== false || !error)),
    TIMEOUT_MS,
  );
  return reply as ApiEnvelope & Partial<T>;
}
