import { useState } from 'react';

/** Each opening is one of its own: what still runs for a form that was closed reaches no other. */
type Opening<Item> = { item: Item; nth: number };

/** Which item's form is open; a new item's whenever `addKey` goes up. */
export function useItemForm<Item>(addKey: number, newItem: () => Item) {
  const [open, setOpen] = useState<Opening<Item> | null>(null);
  const [count, setCount] = useState(0);
  const [followed, setFollowed] = useState(addKey);
  function edit(item: Item): void {
    setCount(count + 1);
    setOpen({ item, nth: count + 1 });
  }
  if (addKey !== followed) {
    setFollowed(addKey);
    edit(newItem());
  }
  const shown = open?.nth;
  return {
    open,
    edit,
    /** Closes the form that is on the screen now, and none that was opened since. */
    close: (): void => setOpen((now) => (now && now.nth !== shown ? now : null)),
  };
}
