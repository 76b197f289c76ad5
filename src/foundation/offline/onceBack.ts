import { netStatus } from '../requests/netStatus';
import { singleFlight } from '../turns/singleFlight';
import { probe } from './probe';

/** A page may have several parts that all want to know. */
const look = singleFlight(() => probe(8_000).catch(() => {}));

/** Does something once, when the line is back. Answers how to call it off. */
export function onceBack(act: () => void): () => void {
  let isOver = false;
  const unsubscribe = netStatus.onReturn(() => {
    end();
    act();
  });
  function end(): void {
    isOver = true;
    unsubscribe();
  }
  // Many requests keep a lost line to themselves, and others may have found it again meanwhile.
  if (netStatus.isOnline()) void look().then(() => isOver || netStatus.tellReturn());
  return end;
}
