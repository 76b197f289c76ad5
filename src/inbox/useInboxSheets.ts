import { useState } from 'react';
import type { ChatMessage } from './chatRecords';
import type { MediaPreviewItem } from './messages/mediaPreview';

/** Everything that can open over the inbox, with the data that it shows. */
export type InboxSheets = {
  message: ChatMessage;
  attach: true;
  /** Note on the order read from the chat, for example which products were not found; empty if none was read. */
  order: string;
  products: true;
  categories: true;
  quick: true;
  payment: true;
  canned: true;
  contact: true;
  starred: true;
  media: MediaPreviewItem;
  ai: true;
  menu: true;
  assign: true;
  compose: true;
  newContact: { name: string; phone: string };
  /** The text to search for in the chat. */
  search: string;
};

type SheetName = keyof InboxSheets;

/** Parts of the page itself, which the back button closes here. Sheets handle the back button themselves. */
const CLOSED_BY_BACK: readonly SheetName[] = ['ai', 'menu', 'search'];

const NOTHING_OPEN: Partial<InboxSheets> = {};

/** Outside the hook, because React Compiler does not optimise a hook that contains such a destructuring. */
function withoutSheet(open: Partial<InboxSheets>, name: SheetName): Partial<InboxSheets> {
  const { [name]: _closed, ...others } = open;
  return others;
}

export function useInboxSheets() {
  const [open, setOpen] = useState<Partial<InboxSheets>>(NOTHING_OPEN);
  const close = (name: SheetName): void => setOpen((now) => withoutSheet(now, name));
  return {
    open,
    /** Whether nothing has been opened yet. */
    isUntouched: open === NOTHING_OPEN,
    close,
    show: <One extends SheetName>(name: One, what: InboxSheets[One]): void =>
      setOpen((others) => ({ ...others, [name]: what })),
    /** The props that every sheet takes. */
    at: (name: SheetName) => ({ visible: name in open, onClose: () => close(name) }),
    /** For the back button. Returns whether there was anything to close. */
    closeOnBack(): boolean {
      const top = CLOSED_BY_BACK.find((name) => name in open);
      if (top) close(top);
      return !!top;
    },
  };
}
