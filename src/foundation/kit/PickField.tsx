import { View } from 'react-native';
import { label as labelStyle } from '../look/formStyles';
import { SelectField, type SelectOption } from './SelectField';
import { Text } from './Text';

type Props = {
  label: string;
  value: string;
  options: SelectOption[];
  onChange: (value: string) => void;
  /** The title of the option sheet. Defaults to the label. */
  title?: string;
};

export function PickField({ label, title = label, ...select }: Props) {
  return (
    <View style={{ gap: 6 }}>
      <Text style={labelStyle}>{label}</Text>
      <SelectField title={title} {...select} />
    </View>
  );
}
