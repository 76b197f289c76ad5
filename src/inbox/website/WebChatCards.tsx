import { Pressable, StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { type FeatherName, featherOr, Icon } from '../../foundation/kit/Icon';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { Text } from '../../foundation/kit/Text';
import { wholeRupees } from '../../foundation/texts/amounts';
import { imageUrl } from '../../foundation/links/mediaUrl';
import { openOutsideLink } from '../../foundation/links/outsideLinks';
import { responsiveImageSize } from '../../foundation/look/tablet';
import { colors, radius, type } from '../../foundation/look/tokens';
import type { ListCard, NoteCard, ProductsCard, WebChatCard } from './websiteRecords';

/** Cards that the website showed below one of the shop's messages. */
export const WebChatCards = ({ cards }: { cards: WebChatCard[] | undefined }) =>
  cards?.length ? (
    <View style={styles.cards}>
      {cards.map((card, nth) => (
        // Indexes are safe as keys, because a message's cards never change.
        // oxlint-disable-next-line react/no-array-index-key
        <Card key={nth} card={card} />
      ))}
    </View>
  ) : null;

function Card({ card }: { card: WebChatCard }) {
  if (card.kind === 'products') return <Products {...card} />;
  return card.kind === 'list' ? <List {...card} /> : <Note {...card} />;
}

const Head = ({ icon, text }: { icon: FeatherName; text: string }) => (
  <View style={styles.head}>
    <Icon name={icon} size={14} color={colors.textSecondary} />
    <Text numberOfLines={1} style={styles.title}>
      {text}
    </Text>
  </View>
);

const Products = ({ title, items }: ProductsCard) => (
  <View style={styles.card}>
    <Head icon="shopping-bag" text={`${title ? `“${title}”` : 'Products shown'} · ${items.length}`} />
    <ScrollRow contentContainerStyle={styles.tiles}>
      {items.map(({ id, name, image, price, pack, in_stock, url }) => (
        <Pressable
          key={id}
          accessibilityRole="link"
          accessibilityLabel={in_stock ? name : `${name}, out of stock`}
          onPress={() => void openOutsideLink(url)}
          style={({ pressed }) => [styles.tile, pressed && styles.pressed]}
        >
          <View style={!in_stock && styles.missing}>
            <ProductPicture of={{ image_url: imageUrl(image) }} fallback="📦" size={TILE} />
          </View>
          {!in_stock && <Text style={styles.tag}>Out of stock</Text>}
          <Text numberOfLines={2} style={styles.name}>
            {name}
          </Text>
          <Text numberOfLines={2} style={styles.price}>
            {price === null ? '—' : wholeRupees(price)}
            {!!pack && <Text style={styles.pack}> / {pack}</Text>}
          </Text>
        </Pressable>
      ))}
    </ScrollRow>
  </View>
);

const List = ({ icon, title, rows, total }: ListCard) => (
  <View style={styles.card}>
    <Head icon={featherOr('circle', icon)} text={title} />
    {rows.map(({ name, tag, sub, amount }, nth) => (
      // Indexes are safe as keys: the order never changes, and two rows may be equal.
      // oxlint-disable-next-line react/no-array-index-key
      <View key={nth} style={styles.row}>
        <View style={styles.fill}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
            {tag === 'new' && <Text style={styles.new}>{'  New'}</Text>}
          </Text>
          {!!sub && <Text style={styles.sub}>{sub}</Text>}
        </View>
        {amount !== null && <Text style={styles.amount}>{wholeRupees(amount)}</Text>}
      </View>
    ))}
    {total && (
      <View style={[styles.row, styles.total]}>
        <Text style={[styles.fill, styles.title]}>{total.label}</Text>
        <Text style={styles.price}>{wholeRupees(total.amount)}</Text>
      </View>
    )}
  </View>
);

const Note = ({ icon, text }: NoteCard) => (
  <View style={styles.note}>
    <Icon name={featherOr('circle', icon)} size={14} color={colors.textMuted} />
    <Text numberOfLines={2} style={styles.noteText}>
      {text}
    </Text>
  </View>
);

const TILE = 92;

const styles = StyleSheet.create({
  cards: { alignItems: 'flex-end', gap: 6, marginBottom: 6 },
  fill: { flex: 1 },
  card: {
    width: '84%',
    maxWidth: 360,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.sm,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: 11, paddingTop: 9 },
  title: { flexShrink: 1, ...type.button, color: colors.text },
  tiles: { gap: 8, padding: 11 },
  tile: { width: responsiveImageSize(TILE) },
  pressed: { opacity: 0.7 },
  missing: { opacity: 0.4 },
  tag: {
    position: 'absolute',
    top: 6,
    left: 5,
    paddingHorizontal: 5,
    paddingVertical: 1,
    borderRadius: radius.xs,
    ...type.badge,
    color: colors.white,
    backgroundColor: colors.textSecondary,
    overflow: 'hidden',
  },
  name: { marginTop: 5, ...type.tag, color: colors.text },
  price: { ...type.button, color: colors.text },
  pack: { ...type.label, color: colors.textMuted },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginHorizontal: 11,
    paddingBottom: 6,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  new: { ...type.strong, color: colors.successStrong },
  sub: { ...type.label, color: colors.textMuted },
  amount: { ...type.labelStrong, color: colors.text },
  total: { paddingVertical: 8, borderBottomWidth: 0 },
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: 300,
    paddingHorizontal: 11,
    paddingVertical: 7,
    borderRadius: radius.sm,
    backgroundColor: colors.borderLight,
  },
  noteText: { flexShrink: 1, ...type.label, color: colors.textSecondary },
});
