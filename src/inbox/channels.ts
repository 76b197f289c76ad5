import type { IconName, IconSet } from '../foundation/kit/Icon';
import { colors } from '../foundation/look/tokens';

export type Channel = 'whatsapp' | 'website' | 'instagram';

type ChannelRow = {
  key: Channel;
  label: string;
  icon: IconName;
  set?: IconSet;
  color: string;
  /** What the ids of its chats begin with. All others are telephone numbers. */
  ids?: RegExp;
  /** How a chat's channel, tags and label name it. */
  names: readonly string[];
  /** What the head of a chat says of it, where there is no reply window to tell of. */
  place?: string;
  /** How often an open chat is read again, where the back office does not tell of new messages by itself. */
  pollMs?: number;
  /** Its chats cannot be deleted from here. */
  isKept?: boolean;
  /** What stands there when nobody has written yet. */
  empty: { title: string; text: string };
};

/** Where customers write from, in the order of the tabs: all that differs between them stands here. */
export const CHANNELS: readonly ChannelRow[] = [
  {
    key: 'whatsapp',
    label: 'WhatsApp',
    icon: 'whatsapp',
    set: 'fa5',
    color: colors.whatsappStrong,
    names: [],
    empty: {
      title: 'No WhatsApp chats',
      text: 'When customers message on WhatsApp, they appear here.',
    },
  },
  {
    key: 'website',
    label: 'Website',
    icon: 'globe',
    color: colors.primary,
    ids: /^web_/i,
    names: ['website'],
    place: 'Website AI Storefront',
    empty: { title: 'No website chats', text: 'No website visitor conversations found.' },
  },
  {
    key: 'instagram',
    label: 'Instagram',
    icon: 'instagram',
    color: '#C13584',
    ids: /^(ig|instagram)_/i,
    names: ['instagram', 'ig'],
    place: 'Instagram Direct',
    pollMs: 15_000,
    isKept: true,
    empty: { title: 'No Instagram chats', text: 'No Instagram Direct conversations found.' },
  },
];

/**
 * The channel that a chat's id belongs to, whatever its tags say: a customer on WhatsApp may carry the tag of the
 * Instagram ad that brought them.
 */
export const channelOfId = (waId: string): ChannelRow =>
  CHANNELS.find(({ ids }) => ids?.test(waId)) ?? CHANNELS[0]!;
