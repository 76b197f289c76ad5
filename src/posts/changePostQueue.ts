import { showInAppToast } from '../foundation/alerts/alertStore';
import { showSaveErrorAlert } from '../foundation/alerts/showSaveErrorAlert';
import { RefusedError } from '../foundation/requests/failures';
import type { WriteVerification } from '../foundation/requests/write';
import type { Row } from '../foundation/records/rows';
import { textOf } from '../foundation/texts/text';
import { runUnlessLocked } from '../foundation/turns/useNamedLock';
import { haptics } from '../platform/haptics';
import type { QueuedPost } from './postQueue';

type QueueChange = {
  /** Lock name of the post, or of planning the whole queue. Buttons with this lock are disabled until the end. */
  lockName: string;
  act: () => Promise<unknown>;
  reloadUntilAnswered: () => Promise<void>;
  errorTitle: string;
  /** The text of the error message if the back office gives no reason. */
  fallbackMessage: string;
};

/**
 * Changes a post queue and tells at once how that ended. The lock is held until the list has reloaded,
 * because a change without an answer may still have been made.
 */
export const changePostQueue = ({
  lockName,
  act,
  reloadUntilAnswered,
  errorTitle,
  fallbackMessage,
}: QueueChange): Promise<void> =>
  runUnlessLocked(lockName, async () => {
    try {
      await act();
      haptics.success();
    } catch (error) {
      haptics.error();
      showSaveErrorAlert(error, errorTitle, fallbackMessage);
    }
    await reloadUntilAnswered();
  });

export const isPostPublished = ({ status }: QueuedPost): boolean => status === 'published';

/**
 * Publishes a post now and returns the back office's message. Throws if `hasSeenText` finds another text than the one
 * on the screen. If no answer comes, reads the queue to find out whether the post is live.
 */
export async function publishPost(
  id: string,
  publish: (id: string, verification: WriteVerification) => Promise<Row | undefined>,
  readPosts: () => Promise<QueuedPost[]>,
  hasSeenText: () => Promise<boolean>,
): Promise<string> {
  const isLive = async (): Promise<boolean> =>
    (await readPosts()).some((post) => post.id === id && isPostPublished(post));
  // The list on the screen may be old: the post may have reached its time, or an earlier press may have published it
  // after its answer was lost.
  if (await isLive()) return '';
  if (!(await hasSeenText()))
    throw new RefusedError('The text of this post has changed. Read it before you publish it.');
  const reply = await publish(id, {
    hasHappened: isLive,
    onNoAnswer: () => showInAppToast('info', 'No answer came. Looking whether the post is live…'),
  });
  return textOf(reply?.message);
}

/** The posts with one of them changed, or removed if the change is null. */
export const withPostChanged = <Post extends QueuedPost>(
  posts: Post[],
  id: string,
  change: Partial<Post> | null,
): Post[] => posts.flatMap((post) => (post.id !== id ? post : change ? { ...post, ...change } : []));
