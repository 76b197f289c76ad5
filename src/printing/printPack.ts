import { ed25519 } from '@noble/curves/ed25519';
import { ADMIN_HOST, PRINT_PACK_KEY } from '../foundation/config';
import { inTurn } from '../foundation/turns/inTurn';
import { messageOf } from '../foundation/requests/failures';
import { quietRequest, readText } from '../foundation/requests/transport';
import { files } from '../platform/files';
import { keyValue } from '../platform/keyValue';

/** Somebody waits for a label meanwhile, which the last good pack can draw as well. */
const PATIENCE_MS = 5000;
const NEXT_TRY_MS = 60_000;

const fetchText = (path: string, patienceMs?: number): Promise<string> =>
  quietRequest(
    `${ADMIN_HOST}${path}`,
    {},
    (response) => {
      if (!response.ok) throw new Error(`HTTP ${response.status}`);
      return readText(response);
    },
    patienceMs,
  );

/** The signature covers the version too, so that nobody brings an old script back. */
function isSigned(version: string, signature: string, text: string): boolean {
  try {
    return ed25519.verify(signature, new TextEncoder().encode(`${version}\n${text}`), PRINT_PACK_KEY);
  } catch {
    return false;
  }
}

/**
 * A script of the back office that draws what is printed. Answers its text, fetched anew when another
 * version is asked for. Only a signed one ever gets onto the phone; until it does, the last one serves on.
 */
export function printPack(name: 'Label' | 'Slip', defines: string): (version?: string) => Promise<string> {
  const file = `${name.toLowerCase()}-pack.js`;
  const versionKey = `@kvr_${name.toLowerCase()}_pack_version`;
  const next = inTurn();
  let known: string | null = null;
  let failedAt = -Infinity;

  async function fetchPack(wanted: string): Promise<string> {
    const query = `?v=${encodeURIComponent(wanted)}`;
    const patienceMs = known ? PATIENCE_MS : undefined;
    const [text, seal] = await Promise.all([
      fetchText(`/print/${file}${query}`, patienceMs),
      fetchText(`/print/${file.replace('.js', '.sig')}${query}`, patienceMs),
    ]);
    if (!text.includes(defines)) throw new Error(`No ${name.toLowerCase()} pack on the server yet`);
    const [version = '', signature = ''] = seal.trim().split(' ');
    if ((wanted && version !== wanted) || !isSigned(version, signature, text))
      throw new Error('It is not signed by the back office');
    await files.write(file, text);
    await keyValue.set(versionKey, wanted || 'unknown');
    return text;
  }

  return (wanted = '') =>
    next(async () => {
      known ??= await files.read(file).then(
        (pieces) => pieces?.join('') ?? null,
        () => null,
      );
      const version = await keyValue.get(versionKey).catch(() => null);
      const serves = !wanted || wanted === version || performance.now() - failedAt < NEXT_TRY_MS;
      if (known && serves) return known;
      try {
        known = await fetchPack(wanted);
      } catch (cause) {
        failedAt = performance.now();
        if (!known) throw new Error(`${name} pack not on this phone yet: ${messageOf(cause)}`, { cause });
        console.warn('[print packs] the last good one serves on:', messageOf(cause));
      }
      return known;
    });
}
