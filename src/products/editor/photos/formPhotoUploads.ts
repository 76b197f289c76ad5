import { createEmitter } from '../../../foundation/turns/createEmitter';
import { createMutex } from '../../../foundation/turns/createMutex';
import type { PickedFile } from '../../../platform/photos';
import { uploadMultipleMedia } from '../../mediaClient';

export type UploadStates = Partial<Record<string, 'running' | 'failed'>>;

type UploadListeners = {
  /** Called with the local URL of a picture and that of its upload. */
  onUploaded: (local: string, url: string) => void;
  onStates: (states: UploadStates) => void;
};

/**
 * Tells all open forms about an uploaded picture, not only the one that has uploaded it. If a form was closed and
 * opened again during the upload, the new form shows the same picture and has to save its new URL.
 */
const arrivals = createEmitter<[local: string, url: string]>();

/** Uploads the pictures of one form to the media library, one after another, while the form is being edited. */
export function createFormPhotoUploads({ onUploaded, onStates }: UploadListeners) {
  const afterEarlierUploads = createMutex();
  const stop = arrivals.add(onUploaded);
  const running = new Map<string, Promise<boolean>>();
  let states: UploadStates = {};

  const setState = (local: string, state?: 'running' | 'failed'): void => {
    const { [local]: _, ...others } = states;
    states = state ? { ...others, [local]: state } : others;
    onStates(states);
  };

  /** Uploads a picture, unless that is already running, and returns whether it was accepted. */
  function start(file: PickedFile): Promise<boolean> {
    const { uri } = file;
    const known = running.get(uri);
    if (known) return known;
    const upload = afterEarlierUploads(async () => {
      const [item] = await uploadMultipleMedia([file]);
      running.delete(uri);
      setState(uri, item ? undefined : 'failed');
      if (item) arrivals.emit(uri, item.url);
      return !!item;
    });
    running.set(uri, upload);
    setState(uri, 'running');
    return upload;
  }

  return {
    start,
    /** Stops reporting uploaded pictures to this form. */
    stop,
    /** Waits for the uploads of these local URLs. Failed ones are tried again. */
    settle: (locals: string[]): Promise<boolean[]> =>
      Promise.all(locals.map((uri) => start({ uri, type: 'image/jpeg' }))),
  };
}
