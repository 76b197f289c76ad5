import { removeCached } from '../foundation/offline/cache';
import { newReference } from '../foundation/reference';
import { isRefusal, NoAnswerError } from '../foundation/requests/failures';
import { netStatus } from '../foundation/requests/netStatus';
import { writeOnce } from '../foundation/requests/writeOnce';
import { OVERVIEW, TRANSFERS } from './godowns';

/** Nobody can say whether it was booked, so nobody may be told that it was not. */
const UNSURE = 'No answer came, so it may be booked all the same. Look at the stock before you try again.';

type Body = { note?: string } & Record<string, unknown>;

/**
 * Changes stock, or fails with what to tell the person. It needs the connection and never waits on the
 * phone: by the time it was sent, the goods would have moved on. Pressed again in the same form, the same
 * entry counts once; in a form that was opened anew somebody has looked at the stock and means it.
 */
async function change(form: string, route: string, { note, ...body }: Body, needs: string): Promise<void> {
  if (!netStatus.isOnline()) throw new NoAnswerError(`No internet — ${needs}`);
  const because = note?.trim() ? { note: note.trim() } : {};
  try {
    await writeOnce(`/godown/${route}`, { ...body, ...because }, { ...body, form });
  } catch (error) {
    if (isRefusal(error)) throw error;
    throw new NoAnswerError(UNSURE, { cause: error });
  }
  await Promise.all([OVERVIEW, TRANSFERS].map(removeCached));
}

export type Transfer = { from: number; to: number; qualityId: number; qty: number; note: string };

export const sendTransfer = (form: string, { from, to, qualityId, qty, note }: Transfer): Promise<void> =>
  change(
    form,
    'transfer',
    { from_location_id: from, to_location_id: to, items: [{ quality_id: qualityId, qty }], note },
    'stock transfers need the server. Try again when connected.',
  );

export type GodownCount = { godownId: number; qualityId: number; counted: number; note: string };

/** Counted twice harms nothing, but a count that is taken for an earlier one would leave the books wrong. */
const eachTime = (): string => newReference('count');

export const saveGodownCount = ({ godownId, qualityId, counted, note }: GodownCount): Promise<void> =>
  change(
    eachTime(),
    'adjust',
    { location_id: godownId, quality_id: qualityId, new_qty: counted, note },
    'stock audits need the server.',
  );

export type NewSack = { code: string; godownId: number; qualityId: number; qty: number; note: string };

/** Books a sack that has come in, and what its tag stands for from now on. */
export const assignTag = (form: string, { code, godownId, qualityId, qty, note }: NewSack): Promise<void> =>
  change(
    form,
    'tags/assign',
    { tag_code: code, location_id: godownId, quality_id: qualityId, qty, note },
    'tag assignments need the server.',
  );

export const moveSack = (form: string, code: string, godownId: number): Promise<void> =>
  change(
    form,
    'tags/transfer',
    { tag_code: code, to_location_id: godownId, note: `1-tap sack transfer: ${code}` },
    'tag transfers need the server.',
  );

/** Keeps what is left in a sack. */
export const weighSack = (code: string, left: number): Promise<void> =>
  change(
    eachTime(),
    'tags/adjust',
    { tag_code: code, new_qty: left, note: 'Partial sack recount' },
    'tag adjustments need the server.',
  );
