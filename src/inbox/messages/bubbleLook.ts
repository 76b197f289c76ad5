import { Dimensions } from 'react-native';

/**
 * Maximum width of a message. Measured only once, so that a list of thousands of messages need not be laid out again
 * when a tablet is turned.
 */
export const BUBBLE_WIDTH = Math.min(380, Dimensions.get('window').width * 0.78);

/** Colours of a chat, as customers know them from their own messaging app. */
export const chatColors = {
  ground: '#EFEAE2',
  ink: '#111B21',
  faintInk: '#667781',
  link: '#027EB5',
  green: '#00A884',
  assistant: '#0F766E',
  own: '#D9FDD3',
  ownLine: '#C6ECC0',
  /** `tick` and `read` are for delivery ticks, `unheard` for the bars of a voice note that were not played yet. */
  tick: '#8696A0',
  read: '#53BDEB',
  unheard: '#B4C6BD',
} as const;
