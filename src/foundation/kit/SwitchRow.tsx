import { StyleSheet, View } from 'react-native';
import { Switch } from './Switch';
import { TitleAndSubtitle } from './TitleAndSubtitle';

type Props = {
  title: string;
  /** An explanation in small letters. */
  text?: string;
  on: boolean;
  onChange: (on: boolean) => void;
};

/** A switch with its title, as wide as the surrounding form. */
export const SwitchRow = ({ title, text, on, onChange }: Props) => (
  <View style={styles.row}>
    <TitleAndSubtitle title={title} sub={text} />
    <Switch label={title} on={on} onChange={onChange} />
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
});
