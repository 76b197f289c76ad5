import { listenerSet } from '../../../foundation/turns/listenerSet';
import { inTurn } from '../../../foundation/turns/inTurn';
import type { PickedFile } from '../../../platform/photos';
import { uploadMultipleMedia } from '../../mediaClient';

export type UploadStates = Partial<Record<string, 'running' | 'failed'>>;

type Hears = {
  /** A picture has an address of its own now. */
  onUploaded: (local: string, url: string) => void;
  onStates: (states: UploadStates) => void;
};

/** A form that was closed and opened again shows the same pictures: each goes into the book under one address. */
const arrivals = listenerSet<[local: string, url: string]>();

/** Brings one form's pictures to the store's library, one after another, while somebody goes on writing. */
export function photoUploads({ onUploaded, onStates }: Hears) {
  const next = inTurn();
  const stop = arrivals.add(onUploaded);
  const running = new Map<string, Promise<boolean>>();
  let states: UploadStates = {};

  const tell = (local: string, state?: 'running' | 'failed'): void => {
    const { [local]: _, ...others } = states;
    states = state ? { ...others, [local]: state } : others;
    onStates(states);
  };

  /** Answers whether it was accepted. */
  function start(file: PickedFile): Promise<boolean> {
    const { uri } = file;
    const known = running.get(uri);
    if (known) return known;
    const upload = next(async () => {
      const [item] = await uploadMultipleMedia([file]);
      running.delete(uri);
      tell(uri, item ? undefined : 'failed');
      if (item) arrivals.tell(uri, item.url);
      return !!item;
    });
    running.set(uri, upload);
    tell(uri, 'running');
    return upload;
  }

  return {
    start,
    /** Nobody needs them any more. */
    stop,
    /** Waits for the pictures of these addresses; those that failed get another try. */
    settle: (locals: string[]): Promise<boolean[]> =>
      Promise.all(locals.map((uri) => start({ uri, type: 'image/jpeg' }))),
  };
}
