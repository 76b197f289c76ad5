import { netStatus } from '../requests/netStatus';
import { singleFlight } from '../turns/singleFlight';
import { probe } from './probe';

/** A page may have several parts that all want to know. */
const look = singleFlight(() => probe(8_000).catch(() => {}));

/** Does something once, when the line is back, and not before this time of `performance`. Answers how to call it off. */
export function onceBack(act: () => void, earliest = 0): () => void {
  let isOver = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function end(): void {
    isOver = true;
    clearTimeout(timer);
    unsubscribe();
  }
  function hear(online: boolean): void {
    clearTimeout(timer);
    if (!online || isOver) return;
    timer = setTimeout(
      () => {
        end();
        act();
      },
      Math.max(0, earliest - performance.now()),
    );
  }
  const unsubscribe = netStatus.subscribe(hear);
  // Many requests keep a lost line to themselves, and others may have found it again meanwhile.
  if (netStatus.isOnline()) void look().then(() => hear(netStatus.isOnline()));
  return end;
}
