import { StyleSheet, type TextProps } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { colors, fonts, type } from '../../foundation/look/tokens';

type Props = Omit<TextProps, 'children'> & { item: { product_name: string; quality_name: string } };

/** A product's name, followed by its grade if it has one. */
export const ItemName = ({ item: { product_name, quality_name }, style, ...text }: Props) => (
  <Text {...text} style={[styles.name, style]}>
    {product_name}
    {!!quality_name && <Text style={styles.grade}> · {quality_name}</Text>}
  </Text>
);

const styles = StyleSheet.create({
  name: { ...type.name, color: colors.text },
  // No font size of its own, so that it is as large as the name.
  grade: { fontFamily: fonts.bodyMedium, color: colors.textMuted },
});
