import { Dimensions } from 'react-native';

/** How wide a message may be, taken once: a list of a thousand messages does not follow a turning phone. */
export const BUBBLE_WIDTH = Math.min(380, Dimensions.get('window').width * 0.78);

/** What a message is written in, whichever side it comes from. */
export const INK = '#111B21';
export const FAINT_INK = '#667781';
export const GREEN = '#00A884';
