import type { IconName, IconSet } from '../foundation/kit/Icon';
import { colors } from '../foundation/look/tokens';

export type Channel = 'whatsapp' | 'website' | 'instagram';

type ChannelRow = {
  key: Channel;
  label: string;
  icon: IconName;
  set?: IconSet;
  color: string;
  /** Matches the chat ids of this channel. Not set for WhatsApp, because its ids are phone numbers. */
  ids?: RegExp;
  /** Names of this channel in the fields `channel`, `tags` and `label` of a chat. */
  names: readonly string[];
  /** Shown in the header of a chat, for channels without a reply window. */
  place?: string;
  /** Polling interval of an open chat, for channels without live updates. */
  pollMs?: number;
  /** Whether chats of this channel cannot be deleted from the app. */
  hasPermanentChats?: boolean;
  /** Shown when the channel has no chats. */
  empty: { title: string; text: string };
};

/** All channels in the order of their tabs, with everything that differs between them. */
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
    hasPermanentChats: true,
    empty: { title: 'No Instagram chats', text: 'No Instagram Direct conversations found.' },
  },
];

/**
 * The channel of a chat id. The chat's tags are ignored, because a WhatsApp customer may have the tag of the
 * Instagram ad that brought them.
 */
export const channelOfId = (waId: string): ChannelRow =>
  CHANNELS.find(({ ids }) => ids?.test(waId)) ?? CHANNELS[0]!;
