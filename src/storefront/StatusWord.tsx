import { StyleSheet } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';

/** Text colours for what the web store shows, and for what it hides. */
export const LIVE = colors.success;
const OFF = colors.textMuted;

type Props = { on: boolean; text?: string };

/** Says in a word or two whether the web store shows something. */
export const StatusWord = ({ on, text = on ? 'Live' : 'Off' }: Props) => (
  <Text style={[styles.word, { color: on ? LIVE : OFF }]}>{text}</Text>
);

const styles = StyleSheet.create({ word: type.tag });
