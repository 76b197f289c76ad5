import { useState } from 'react';

/**
 * `nth` counts how often a form was opened, so that a late answer to a closed form does not affect the form that is
 * open now.
 */
type Opening<Item> = { item: Item; nth: number };

/**
 * Holds which item of a list is open in a form. Opens the form for a new item whenever `addKey` increases.
 */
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
    /** Closes the form that was open when this was rendered, but not one that was opened since. */
    close: (): void => setOpen((now) => (now && now.nth !== shown ? now : null)),
  };
}
