import type { Ref } from 'react';
import { StyleSheet, type TextInputInstance, type TextInputProps, View } from 'react-native';
import { label as labelStyle } from '../../foundation/look/formStyles';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { Text } from '../../foundation/kit/Text';
import { quantityIn, readRate } from '../../foundation/texts/typed';
import { useEditor } from './editorContext';
import type { GradeEntry } from './productForm';

type Props = Pick<TextInputProps, 'placeholder' | 'returnKeyType' | 'submitBehavior' | 'onSubmitEditing'> & {
  ref?: Ref<TextInputInstance>;
  grade: GradeEntry;
  name: 'rate' | 'cost' | 'openingStock';
  label: string;
};

/** One of a grade's numbers; the first grade's stand on two tabs. */
export function GradeNumber({ grade, name, label, placeholder = '0', ...input }: Props) {
  const { session, state } = useEditor();
  const { key } = grade;
  return (
    <View style={styles.box}>
      <Text style={labelStyle}>{label}</Text>
      <NumberBox
        {...input}
        label={label}
        value={grade[name]}
        onChange={(text) => session.alterGrade(key, { [name]: text })}
        reads={name === 'openingStock' ? quantityIn(state.form.unit) : readRate}
        sign={name === 'openingStock' ? undefined : '₹'}
        placeholder={placeholder}
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { flex: 1, gap: 6 } });
