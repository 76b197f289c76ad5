import { FLEET_CREDENTIAL, FLEET_URL } from '../../foundation/config';
import { rawErrorMessage, UnreadableError } from '../../foundation/requests/failures';
import { openEventStream, type StreamEvent } from '../../foundation/requests/eventStream';
import { readResponseText, requestWithoutNetStatus } from '../../foundation/requests/transport';
import { singleFlight } from '../../foundation/turns/singleFlight';
import {
  applyFleetChange,
  type GpsFixes,
  type FleetChange,
  type FleetNode,
  parseFleetNode,
} from './fleetNode';

/** The database only takes its credential as a part of the URL, so the URL is secret too. */
const NODE_URL = `${FLEET_URL}/delivery_boys.json?auth=${encodeURIComponent(FLEET_CREDENTIAL)}`;
/** Keeps phones from storing the answer on their disk, together with the secret URL. */
const NO_STORE = { 'Cache-Control': 'no-store' };

/** Moves within this time are reported together, because each report renders the map. */
const BATCH_MS = 250;
const RENEW_MS = 900_000;
const MAX_PAUSE_MS = 30_000;

async function readNode(response: Response): Promise<FleetNode> {
  if (!response.ok) throw new UnreadableError(`HTTP ${response.status}`, response.status);
  return JSON.parse(await readResponseText(response)) as FleetNode;
}

/**
 * Reads the positions of all riders; null if that fails. A call during a request gets the answer to that request.
 * Otherwise, on a slow connection, each new call would make the previous answer useless before it arrives.
 */
export const fetchRiderFixes = singleFlight(async (): Promise<GpsFixes | null> => {
  try {
    return parseFleetNode(await requestWithoutNetStatus(NODE_URL, { headers: NO_STORE }, readNode));
  } catch (error) {
    // Only the message, because the error's cause may contain the secret URL.
    console.warn('[fleetTracking] Failed to fetch delivery_boys from RTDB:', rawErrorMessage(error));
    return null;
  }
});

export type FeedStatus = 'connecting' | 'open' | 'closed';

type Listener = { onFixes: (fixes: GpsFixes) => void; onStatus: (status: FeedStatus) => void };

/**
 * Streams the riders' positions. When the connection ends, it is opened again after longer and longer pauses.
 */
export function streamRiderFixes({ onFixes, onStatus }: Listener): { close: () => void } {
  let node: FleetNode = {};
  let failures = 0;
  let stream: { close: () => void };
  let timer: ReturnType<typeof setTimeout>;
  let news: ReturnType<typeof setTimeout> | undefined;

  function hear({ event: kind, data: text }: StreamEvent): void {
    if (kind === 'cancel' || kind === 'auth_revoked') return end();
    if (kind !== 'put' && kind !== 'patch') return;
    try {
      const { path, data } = JSON.parse(text) as Partial<FleetChange>;
      node = applyFleetChange(node, { kind, path: path ?? '', data });
      failures = 0;
      news ??= setTimeout(() => {
        news = undefined;
        onFixes(parseFleetNode(node));
      }, BATCH_MS);
    } catch (error) {
      console.warn('[fleetTracking] bad stream event', rawErrorMessage(error));
    }
  }

  function end(): void {
    close();
    onStatus('closed');
    timer = setTimeout(connect, Math.min(MAX_PAUSE_MS, 1000 * 2 ** failures++));
  }

  function connect(): void {
    let isOpen = false;
    onStatus('connecting');
    timer = setTimeout(end, RENEW_MS);
    stream = openEventStream(NODE_URL, NO_STORE, {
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
