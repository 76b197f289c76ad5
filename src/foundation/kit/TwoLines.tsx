import { StyleSheet, View } from 'react-native';
import { colors, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  title: string;
  sub?: string;
  /** A card's heading. */
  strong?: boolean;
  /** Neither is longer than a line: the row has no room for more. */
  cut?: boolean;
};

/** What a row is about, and in small letters what else there is to say. It takes the room that the row leaves. */
export function TwoLines({ title, sub, strong = false, cut = false }: Props) {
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
