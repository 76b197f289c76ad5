import { LOUD_CHANNEL } from '../../ringing/pushRegistration';
import { isRinging } from '../../ringing/rings';
import { pushes } from '../../platform/pushes';
import { speech } from '../../platform/speech';
import { vibrateOnce } from '../../platform/vibration';
import { isBatchWaiting, isCooking } from '../../foundation/records/batchStatus';
import { getBatchElapsed, getBatchEstMins } from '../batch/batchTimes';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';
import { clock } from '../../platform/clock';

type Reminder = {
  /** So long nobody is reminded of the same batch again. */
  restMs: number;
  vibration: number[];
  words: (product: string) => string;
  /** Without a name, for a phone that has no Hindi voice. */
  plain: string;
};

const ACCEPT: Reminder = {
  restMs: 180_000,
  vibration: [0, 600, 300, 600],
  words: (product) => `${product} batch ko accept karo pehle!`,
  plain: 'Batch ko accept karo pehle!',
};

const ENTER: Reminder = {
  restMs: 300_000,
  vibration: [0, 800, 300, 800, 300, 800],
  words: (product) => `${product} ban gaya ho to entry kar do jaldi!`,
  plain: 'Ban gaya ho to entry kar do jaldi!',
};

/** As long as the longest sentence takes. */
const SPEAKING_MS = 8000;

/** When each reminder was last said, by its plain words and the batch. */
const saidAt = new Map<string, number>();
let speakingUntil = -Infinity;

async function say({ vibration, words, plain }: Reminder, { product_name }: FactoryBatch): Promise<void> {
  vibrateOnce(vibration);
  try {
    await speech.say(words(product_name), { language: 'hi', rate: 0.95 });
  } catch (error) {
    console.warn('[Timer] reminder audio error:', error);
    await speech.say(plain).catch(() => {});
  }
}

/**
 * Reminds the floor aloud of the first batch that waits to be accepted, and of each that should be done by
 * now. One is said at a time, and none while the phone rings: ask again and again.
 */
export function remindFloor(batches: readonly FactoryBatch[]): void {
  const now = performance.now();
  if (now < speakingUntil || isRinging()) return;
  const waiting = batches.find(({ status }) => isBatchWaiting(status));
  const done = batches.filter(
    (batch) => isCooking(batch.status) && getBatchElapsed(batch).elapsedMins >= getBatchEstMins(batch),
  );
  const wanted: [Reminder, FactoryBatch][] = done.map((batch) => [ENTER, batch]);
  if (waiting) wanted.unshift([ACCEPT, waiting]);
  for (const [reminder, batch] of wanted) {
    const name = `${reminder.plain} ${batch.id}`;
    if (now - (saidAt.get(name) ?? -Infinity) < reminder.restMs) continue;
    saidAt.set(name, now);
    speakingUntil = now + SPEAKING_MS;
    return void say(reminder, batch);
  }
}

const MINUTE_MS = 60_000;
const SOONEST_MS = 10_000;

/** Has the phone tell when a batch should be cooked, also when the app does not run then. */
export async function notifyWhenCooked({ id, product_name }: FactoryBatch, cookMins: number): Promise<void> {
  if (!(cookMins > 0)) return;
  try {
    await pushes.schedule(
      LOUD_CHANNEL,
      clock.onPhone(clock.now() + Math.max(SOONEST_MS, Math.round(cookMins * MINUTE_MS))),
      {
        title: `🍲 ${product_name} Ban Gaya!`,
        body: 'Ban gaya ho to entry kar do jaldi!',
        data: { batch_id: String(id), type: 'batch_cooked' },
      },
    );
  } catch (error) {
    console.warn('[Timer] Failed to schedule offline batch finished notification:', error);
  }
}
