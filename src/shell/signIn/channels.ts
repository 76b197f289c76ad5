import type { IconName, IconSet } from '../../foundation/kit/Icon';
import { colors } from '../../foundation/look/tokens';
import type { CodeChannel } from './useSignIn';

type Look = {
  channel: CodeChannel;
  label: string;
  mainButton: string;
  icon: IconName;
  iconSet?: IconSet;
  color: string;
  tint: string;
};

/** The two ways to receive a code, in the order in which they are offered. */
export const CODE_CHANNELS: readonly Look[] = [
  {
    channel: 'whatsapp',
    label: 'WhatsApp',
    mainButton: 'Send WhatsApp Code',
    icon: 'whatsapp',
    iconSet: 'fa5',
    color: colors.whatsappStrong,
    tint: colors.successSoft,
  },
  {
    channel: 'sms',
    label: 'Direct SMS',
    mainButton: 'Send SMS Code',
    icon: 'message-square',
    color: colors.primary,
    tint: colors.primarySoft,
  },
];

export const codeChannelLook = (channel: CodeChannel): Look =>
  CODE_CHANNELS.find((one) => one.channel === channel) as Look;
