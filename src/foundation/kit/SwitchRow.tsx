import { StyleSheet, View } from 'react-native';
import { colors, fonts } from '../tokens';
import { Switch } from './Switch';
import { Text } from './Text';

type Props = {
  title: string;
  /** What it does, in small letters. */
  text?: string;
  on: boolean;
  onChange: (on: boolean) => void;
};

/** A switch with its name, as wide as the form around it. */
export const SwitchRow = ({ title, text, on, onChange }: Props) => (
  <View style={styles.row}>
    <View style={styles.texts}>
      <Text style={styles.title}>{title}</Text>
      {!!text && <Text style={styles.text}>{text}</Text>}
    </View>
    <Switch label={title} on={on} onChange={onChange} />
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1, gap: 1 },
  title: { fontFamily: fonts.bodySemi, fontSize: 14.5, color: colors.text },
  text: { fontFamily: fonts.bodyMedium, fontSize: 12, lineHeight: 17, color: colors.textMuted },
});
