import { Dimensions } from 'react-native';

/** How wide a message may be, taken once: a list of a thousand messages does not follow a turning phone. */
export const BUBBLE_WIDTH = Math.min(380, Dimensions.get('window').width * 0.78);

/** A chat looks as customers know theirs. */
export const chatColors = {
  ground: '#EFEAE2',
  ink: '#111B21',
  faintInk: '#667781',
  link: '#027EB5',
  green: '#00A884',
  assistant: '#0F766E',
  own: '#D9FDD3',
  ownLine: '#C6ECC0',
  /** Ticks, and a voice note while nobody has heard it. */
  tick: '#8696A0',
  read: '#53BDEB',
  unheard: '#B4C6BD',
} as const;
