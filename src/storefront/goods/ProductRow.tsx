import { Pressable, StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { Icon } from '../../foundation/kit/Icon';
import { Switch } from '../../foundation/kit/Switch';
import { Text } from '../../foundation/kit/Text';
import { listRow } from '../../foundation/look/formStyles';
import { colors, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { StatusWord } from '../StatusWord';
import type { WebProduct } from '../storefrontClient';

type Props = {
  product: WebProduct;
  onToggle: (product: WebProduct, visible: boolean) => Promise<void>;
  onEdit: (product: WebProduct) => void;
};

/** A product, with a switch that shows or hides it on the web store. */
export function ProductRow({ product, onToggle, onEdit }: Props) {
  const { id, name, category, image, visible } = product;
  const { running, start } = useNamedLock(`website: product ${id}`);
  return (
    <View style={listRow}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Edit ${name}`}
        onPress={() => onEdit(product)}
        style={({ pressed }) => [styles.open, pressed && { opacity: 0.6 }]}
      >
        <ProductPicture of={{ image_url: image }} fallback="" size={42} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <View style={styles.line}>
            <Text numberOfLines={1} style={styles.category}>
              {category || 'Uncategorised'} ·
            </Text>
            <StatusWord on={visible} text={visible ? 'On website' : 'Hidden'} />
          </View>
        </View>
        <Icon name="edit-2" size={15} color={colors.textMuted} />
      </Pressable>
      <Switch
        label={`${name} on the website`}
        on={visible}
        disabled={running}
        onChange={(next) => void start(() => onToggle(product, next))}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  open: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, alignSelf: 'stretch' },
  texts: { flex: 1, gap: 1 },
  name: { ...type.name, color: colors.text },
  line: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  category: { flexShrink: 1, ...type.label, color: colors.textMuted },
});
