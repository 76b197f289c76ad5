import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { colors, radius, spacing, type } from '../foundation/look/tokens';
import type { FoundPrinter } from './scanPrinters';

type Props = {
  found: FoundPrinter[];
  /** The one that is being linked up. */
  linking: string;
  onPick: (printer: FoundPrinter) => void;
};

/** What a search has found so far. One is linked up at a time. */
export const FoundPrinters = ({ found, linking, onPick }: Props) =>
  found.length > 0 && (
    <View style={styles.list}>
      {found.map((printer) => {
        const { id, name, signal } = printer;
        return (
          <Pressable
            key={id}
            accessibilityRole="button"
            accessibilityLabel={`Connect ${name}`}
            aria-busy={linking === id}
            aria-disabled={!!linking}
            disabled={!!linking}
            onPress={() => onPick(printer)}
            style={({ pressed }) => [styles.row, (pressed || (!!linking && linking !== id)) && styles.dim]}
          >
            <Text numberOfLines={1} style={styles.name}>
              {name}
            </Text>
            {linking === id ? (
              <ActivityIndicator size="small" color={colors.primary} />
            ) : (
              <Text style={styles.signal}>{signal !== null && `${signal} dBm`}</Text>
            )}
          </Pressable>
        );
      })}
    </View>
  );

const styles = StyleSheet.create({
  list: { gap: 6 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 52,
    paddingHorizontal: 14,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  dim: { opacity: 0.5 },
  name: { flex: 1, ...type.heading, color: colors.text },
  signal: { ...type.textSmall, color: colors.textMuted },
});
