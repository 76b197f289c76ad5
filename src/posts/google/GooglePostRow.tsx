import { Pressable, StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { ROSE } from '../../foundation/kit/kitColors';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import type { GooglePost } from './googleClient';
import { GOOGLE_POST_STATES, googlePostTimeText } from './googleRules';

type Props = { post: GooglePost; onOpen: () => void };

export function GooglePostRow({ post, onOpen }: Props) {
  const { product, image, text } = post;
  const state = GOOGLE_POST_STATES[post.status];
  const problem = post.status === 'failed' && post.problem;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={[product || 'Google Post', state?.label].filter(Boolean).join(', ')}
      onPress={() => {
        haptics.selection();
        onOpen();
      }}
      style={({ pressed }) => [styles.row, pressed && { opacity: 0.6 }]}
    >
      <ProductPicture of={{ image_url: image }} fallback="" size={52} />
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.product}>
            {product}
          </Text>
          {state && <Text style={[styles.state, { color: state.color }]}>{state.label}</Text>}
        </View>
        <Text style={styles.time}>{googlePostTimeText(post)}</Text>
        <Text numberOfLines={2} style={[styles.text, !!problem && { color: ROSE }]}>
          {problem || text}
        </Text>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12, paddingVertical: 12 },
  texts: { flex: 1, gap: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  product: { flex: 1, ...type.heading, color: colors.text },
  state: type.tag,
  time: { ...type.label, color: colors.textMuted },
  text: { ...type.label, color: colors.textSecondary },
});
