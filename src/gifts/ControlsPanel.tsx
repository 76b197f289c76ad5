import type { ToastType } from '../foundation/alerts/alertStore';
import { confirmDelete } from '../foundation/kit/confirmDelete';
import { Panel } from '../foundation/kit/Panel';
import { describeError, isRefusal } from '../foundation/requests/failures';
import { useNamedLock } from '../foundation/turns/useNamedLock';
import { ActionRow } from './ActionRow';
import { deleteGift, type GiftPage, setGiftLive, setGiftLocked } from './giftClient';

type Props = {
  gift: GiftPage;
  mayDelete: boolean;
  showToast: (type: ToastType, message: string) => void;
  onChanged: () => void;
  onDeleted: () => void;
};

/** Switches a gift page on or off, locks it against changes by the buyer, and deletes it. */
export function ControlsPanel({ gift, mayDelete, showToast, onChanged, onDeleted }: Props) {
  const { id, buyer, live, locked } = gift;
  const status = useNamedLock(`gift ${id}: status`);
  const lock = useNamedLock(`gift ${id}: lock`);
  const removal = useNamedLock(`gift ${id}: delete`);

  async function act(operation: Promise<unknown>, done: string, then: () => void): Promise<void> {
    try {
      await operation;
    } catch (error) {
      showToast('error', describeError(error, 'Failed'));
      // If no answer came, the change may still have been made, so the page is reloaded. A refusal has
      // changed nothing.
      return isRefusal(error) ? undefined : onChanged();
    }
    showToast('success', done);
    then();
  }

  const askForDelete = (): void =>
    confirmDelete(
      `the gift page for ${buyer}`,
      () => void removal.start(() => act(deleteGift(gift), 'Deleted', onDeleted)),
      'This cannot be undone.',
    );

  return (
    <Panel title="Controls">
      <ActionRow
        icon="power"
        label={live ? 'Switch Off Page' : 'Switch On Page'}
        hint={live ? 'Stickers will show a plain Happy Diwali page' : 'Page is off'}
        busy={status.running}
        onPress={() => void status.start(() => act(setGiftLive(gift, !live), 'Updated', onChanged))}
      />
      <ActionRow
        icon={locked ? 'unlock' : 'lock'}
        label={locked ? 'Let Buyer Edit Again' : 'Lock Buyer Edits'}
        busy={lock.running}
        onPress={() => void lock.start(() => act(setGiftLocked(gift, !locked), 'Updated', onChanged))}
      />
      {mayDelete && (
        <ActionRow
          icon="trash-2"
          label="Delete Gift Page"
          isDanger
          busy={removal.running}
          onPress={askForDelete}
        />
      )}
    </Panel>
  );
}
