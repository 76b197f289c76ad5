import { StyleSheet, View } from 'react-native';
import { colors, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  title: string;
  sub?: string;
  /** For the heading of a card. */
  strong?: boolean;
  /** Cuts off each text at the end of its line instead of wrapping it. */
  cut?: boolean;
};

/** A title with a subtitle in small letters. Takes the free width of its row. */
export function TitleAndSubtitle({ title, sub, strong = false, cut = false }: Props) {
  const lines = cut ? 1 : undefined;
  return (
    <View style={styles.lines}>
      <Text numberOfLines={lines} style={[styles.title, strong && styles.strong]}>
        {title}
      </Text>
      {!!sub && (
        <Text numberOfLines={lines} style={styles.sub}>
          {sub}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  lines: { flex: 1, gap: 1 },
  title: { ...type.name, color: colors.text },
  strong: type.strong,
  sub: { ...type.label, color: colors.textMuted },
});
