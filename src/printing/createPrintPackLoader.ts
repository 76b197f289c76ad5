import { ed25519 } from '@noble/curves/ed25519';
import { ADMIN_HOST, PRINT_PACK_KEY } from '../foundation/config';
import { createMutex } from '../foundation/turns/createMutex';
import { rawErrorMessage } from '../foundation/requests/failures';
import { readResponseText, requestWithoutNetStatus } from '../foundation/requests/transport';
import { files } from '../platform/files';
import { keyValue } from '../platform/keyValue';

/** How long to wait for a new script if the phone has an older one, because staff are waiting for the label. */
const MAX_WAIT_MS = 5000;
const RETRY_AFTER_MS = 60_000;

const fetchText = (path: string, timeoutMs?: number): Promise<string> =>
  requestWithoutNetStatus(
    `${ADMIN_HOST}${path}`,
    {},
    (response) => {
      if (!response.ok) throw new Error(`HTTP ${response.status}`);
      return readResponseText(response);
    },
    timeoutMs,
  );

/** The signature also covers the version, so that nobody can pass an old script off as a new one. */
function isSigned(version: string, signature: string, text: string): boolean {
  try {
    // Otherwise the library first prepares a table that only pays off after many checks, and a phone stands still for
    // seconds.
    ed25519.Point.BASE.precompute(1);
    return ed25519.verify(signature, new TextEncoder().encode(`${version}\n${text}`), PRINT_PACK_KEY);
  } catch {
    return false;
  }
}

/**
 * Creates the loader for a script of the back office that draws labels or slips. The loader returns the script's
 * text, and fetches it again if another version is requested. Only signed scripts are stored. If a new one cannot
 * be fetched or verified, the last one stays in use.
 */
export function createPrintPackLoader(
  name: 'Label' | 'Slip',
  globalName: string,
): (version?: string) => Promise<string> {
  const file = `${name.toLowerCase()}-pack.js`;
  const versionKey = `@kvr_${name.toLowerCase()}_pack_version`;
  const runInTurn = createMutex();
  let current: string | null = null;
  let failedAt = -Infinity;

  async function fetchPack(wanted: string): Promise<string> {
    const query = `?v=${encodeURIComponent(wanted)}`;
    const timeoutMs = current ? MAX_WAIT_MS : undefined;
    const [text, signatureFile] = await Promise.all([
      fetchText(`/print/${file}${query}`, timeoutMs),
      fetchText(`/print/${file.replace('.js', '.sig')}${query}`, timeoutMs),
    ]);
    if (!text.includes(globalName)) throw new Error(`No ${name.toLowerCase()} pack on the server yet`);
    const [version = '', signature = ''] = signatureFile.trim().split(' ');
    if ((wanted && version !== wanted) || !isSigned(version, signature, text))
      throw new Error('It is not signed by the back office');
    await files.write(file, text);
    await keyValue.set(versionKey, wanted || 'unknown');
    return text;
  }

  return (wanted = '') =>
    runInTurn(async () => {
      current ??= await files.read(file).then(
        (pieces) => pieces?.join('') ?? null,
        () => null,
      );
      const version = await keyValue.get(versionKey).catch(() => null);
      const canUseCurrent = !wanted || wanted === version || performance.now() - failedAt < RETRY_AFTER_MS;
      if (current && canUseCurrent) return current;
      try {
        current = await fetchPack(wanted);
      } catch (cause) {
        failedAt = performance.now();
        if (!current)
          throw new Error(`${name} pack not on this phone yet: ${rawErrorMessage(cause)}`, { cause });
        console.warn(
          '[print packs] a pack could not be updated, so its stored version is used:',
          rawErrorMessage(cause),
        );
      }
      return current;
    });
}
