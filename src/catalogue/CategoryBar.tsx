import { Pressable, StyleSheet } from 'react-native';
import { PANEL_BORDER } from '../foundation/look/formStyles';
import { type FeatherName, Icon } from '../foundation/kit/Icon';
import { ScrollRow } from '../foundation/kit/ScrollRow';
import { Text } from '../foundation/kit/Text';
import type { CatalogCategory } from '../foundation/records/catalogRecords';
import { colors, type } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import { lookupTable } from '../foundation/texts/lookupTable';

type Props = {
  categories: CatalogCategory[];
  selected: string;
  onSelect: (categoryId: string) => void;
};

const ICONS: Record<string, FeatherName | undefined> = lookupTable({ all: 'grid', most_sold: 'trending-up' });

/** Some category names from the back office begin with an emoji. The chips have their own icons. */
const withoutEmoji = (name: string): string => name.replace(/^[^\p{L}\p{N}]+/u, '');

export function CategoryBar({ categories, selected, onSelect }: Props) {
  return (
    <ScrollRow contentContainerStyle={styles.row}>
      {categories.map(({ id, name }) => {
        const on = id === selected;
        const icon = ICONS[id];
        return (
          <Pressable
            key={id}
            accessibilityRole="button"
            aria-selected={on}
            aria-pressed={on}
            hitSlop={{ top: 4, bottom: 4 }}
            onPress={() => {
              haptics.light();
              onSelect(id);
            }}
            style={[styles.chip, on && styles.chipOn]}
          >
            {icon && <Icon name={icon} size={13} color={on ? colors.white : colors.textSecondary} />}
            <Text style={[styles.name, on && styles.nameOn]}>{withoutEmoji(name)}</Text>
          </Pressable>
        );
      })}
    </ScrollRow>
  );
}

const styles = StyleSheet.create({
  row: { gap: 6, paddingHorizontal: 8 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 34,
    minWidth: 40,
    paddingHorizontal: 13,
    borderRadius: 17,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    backgroundColor: colors.surface,
  },
  chipOn: { borderColor: colors.text, backgroundColor: colors.text },
  name: { ...type.tag, color: colors.textSecondary },
  nameOn: { color: colors.white },
});
