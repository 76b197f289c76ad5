import { FLEET_CREDENTIAL, FLEET_URL } from '../../foundation/config';
import { messageOf, UnreadableError } from '../../foundation/requests/failures';
import { openEventStream, type StreamEvent } from '../../foundation/requests/eventStream';
import { quietRequest, readText } from '../../foundation/requests/transport';
import { singleFlight } from '../../foundation/turns/singleFlight';
import { type Change, type Fixes, fixesIn, type FleetNode, withChange } from './fleetNode';

/** The database takes its credential nowhere else, so this address is as secret. */
const NODE_URL = `${FLEET_URL}/delivery_boys.json?auth=${encodeURIComponent(FLEET_CREDENTIAL)}`;
/** Phones keep answers on their disk, each under its address. */
const UNSTORED = { 'Cache-Control': 'no-store' };

/** Riders who move at the same moment are told of together: each time something has to be drawn. */
const TOGETHER_MS = 250;
const RENEW_MS = 900_000;
const LONGEST_PAUSE_MS = 30_000;

async function readNode(response: Response): Promise<FleetNode> {
  if (!response.ok) throw new UnreadableError(`HTTP ${response.status}`, response.status);
  return JSON.parse(await readText(response)) as FleetNode;
}

/**
 * Where everybody is at the moment; null when that cannot be read. Whoever asks again before the answer waits for
 * the same one: on a slow line it would come too late for each.
 */
export const fetchFixes = singleFlight(async (): Promise<Fixes | null> => {
  try {
    return fixesIn(await quietRequest(NODE_URL, { headers: UNSTORED }, readNode));
  } catch (error) {
    // Its words alone: whatever lies behind it may name the address.
    console.warn('[fleetTracking] Failed to fetch delivery_boys from RTDB:', messageOf(error));
    return null;
  }
});

export type FeedStatus = 'connecting' | 'open' | 'closed';

type Listener = { onFixes: (fixes: Fixes) => void; onStatus: (status: FeedStatus) => void };

/** Hears of every move. A connection that ends is followed by another, after longer and longer pauses. */
export function followFleet({ onFixes, onStatus }: Listener): { close: () => void } {
  let node: FleetNode = {};
  let failures = 0;
  let stream: { close: () => void };
  let timer: ReturnType<typeof setTimeout>;
  let news: ReturnType<typeof setTimeout> | undefined;

  function hear({ event: kind, data: text }: StreamEvent): void {
    if (kind === 'cancel' || kind === 'auth_revoked') return end();
    if (kind !== 'put' && kind !== 'patch') return;
    try {
      const { path, data } = JSON.parse(text) as Partial<Change>;
      node = withChange(node, { kind, path: path ?? '', data });
      failures = 0;
      news ??= setTimeout(() => {
        news = undefined;
        onFixes(fixesIn(node));
      }, TOGETHER_MS);
    } catch (error) {
      console.warn('[fleetTracking] bad stream event', messageOf(error));
    }
  }

  function end(): void {
    close();
    onStatus('closed');
    timer = setTimeout(connect, Math.min(LONGEST_PAUSE_MS, 1000 * 2 ** failures++));
  }

  function connect(): void {
    let isOpen = false;
    onStatus('connecting');
    timer = setTimeout(end, RENEW_MS);
    stream = openEventStream(NODE_URL, UNSTORED, {
      onEvent: hear,
      onText: () => {
        if (!isOpen) onStatus('open');
        isOpen = true;
      },
      onEnd: end,
    });
  }

  function close(): void {
    clearTimeout(timer);
    stream.close();
  }

  connect();
  return {
    close() {
      close();
      clearTimeout(news);
    },
  };
}
