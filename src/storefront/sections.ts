import type { ToastType } from '../foundation/alerts/alertStore';

/** What the page gives to each of its parts that lists something. */
export type SectionProps = {
  /** The page is in front. */
  active: boolean;
  /** Goes up whenever somebody wants to add something. */
  addKey: number;
  showToast: (type: ToastType, message: string) => void;
};

/** Stores these settings of the web store and says how it ended, also on the screen. */
export type SaveSettings = (changes: Record<string, string>, done: string) => Promise<boolean>;
