import { StyleSheet } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';

/** The colours of what the web store shows, and of what it does not. */
export const LIVE = colors.success;
const OFF = colors.textMuted;

type Props = { on: boolean; text?: string };

/** Whether the web store shows something. */
export const StatusWord = ({ on, text = on ? 'Live' : 'Off' }: Props) => (
  <Text style={[styles.word, { color: on ? LIVE : OFF }]}>{text}</Text>
);

const styles = StyleSheet.create({ word: type.tag });
