import { LOUD_CHANNEL } from '../../ringing/pushRegistration';
import { isRinging } from '../../ringing/rings';
import { pushes } from '../../platform/pushes';
import { speech } from '../../platform/speech';
import { vibrateOnce } from '../../platform/vibration';
import { isBatchCooking, isBatchWaiting } from '../../foundation/records/batchStatus';
import { getBatchElapsed, getBatchEstMins } from '../batch/batchTimes';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';
import { clock } from '../../platform/clock';

type Reminder = {
  /** Minimum time before the same reminder is repeated for the same batch. */
  minPauseMs: number;
  vibration: number[];
  words: (product: string) => string;
  /** The sentence without the product's name, for phones without a Hindi voice. */
  plain: string;
};

const ACCEPT_REMINDER: Reminder = {
  minPauseMs: 180_000,
  vibration: [0, 600, 300, 600],
  words: (product) => `${product} batch ko accept karo pehle!`,
  plain: 'Batch ko accept karo pehle!',
};

const ENTRY_REMINDER: Reminder = {
  minPauseMs: 300_000,
  vibration: [0, 800, 300, 800, 300, 800],
  words: (product) => `${product} ban gaya ho to entry kar do jaldi!`,
  plain: 'Ban gaya ho to entry kar do jaldi!',
};

/** Enough time to speak the longest sentence. */
const SPEAKING_MS = 8000;

/** When each reminder was last spoken, keyed by its plain text and the batch id. */
const lastSpokenAt = new Map<string, number>();
let speakingUntil = -Infinity;

async function speak({ vibration, words, plain }: Reminder, { product_name }: FactoryBatch): Promise<void> {
  vibrateOnce(vibration);
  try {
    await speech.say(words(product_name), { language: 'hi', rate: 0.95 });
  } catch (error) {
    console.warn('[Timer] reminder audio error:', error);
    await speech.say(plain).catch(() => {});
  }
}

/**
 * Speaks the next reminder that is due: for the first batch waiting to be accepted, or for one that should be done by
 * now. Stays silent while the phone rings or speaks, so it has to be called repeatedly.
 */
export function speakFloorReminders(batches: readonly FactoryBatch[]): void {
  const now = performance.now();
  if (now < speakingUntil || isRinging()) return;
  const waiting = batches.find(({ status }) => isBatchWaiting(status));
  const done = batches.filter(
    (batch) => isBatchCooking(batch.status) && getBatchElapsed(batch).elapsedMins >= getBatchEstMins(batch),
  );
  const reminders: [Reminder, FactoryBatch][] = done.map((batch) => [ENTRY_REMINDER, batch]);
  if (waiting) reminders.unshift([ACCEPT_REMINDER, waiting]);
  for (const [reminder, batch] of reminders) {
    const key = `${reminder.plain} ${batch.id}`;
    if (now - (lastSpokenAt.get(key) ?? -Infinity) < reminder.minPauseMs) continue;
    lastSpokenAt.set(key, now);
    speakingUntil = now + SPEAKING_MS;
    return void speak(reminder, batch);
  }
}

const MINUTE_MS = 60_000;
const MIN_DELAY_MS = 10_000;

/** Schedules a notification for when a batch should be cooked. It appears even if the app is not running. */
export async function scheduleCookedNotification(
  { id, product_name }: FactoryBatch,
  cookMins: number,
): Promise<void> {
  if (!(cookMins > 0)) return;
  try {
    await pushes.schedule(
      LOUD_CHANNEL,
      clock.toPhoneTime(clock.now() + Math.max(MIN_DELAY_MS, Math.round(cookMins * MINUTE_MS))),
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
