import { useDeferredValue, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { PANEL_BORDER } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Icon } from '../../foundation/kit/Icon';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { LongList } from '../../foundation/kit/LongList';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { TabPills } from '../../foundation/kit/TabPills';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { searchByWords } from '../../foundation/texts/wordSearch';
import { haptics } from '../../platform/haptics';
import { Photo } from '../../platform/Photo';
import { AdButton } from '../kit/AdButton';
import { count } from '../kit/adLabels';
import type { AdsPicks } from '../pilotClient';
import type { AdsLibrary } from './studioRecords';
import { tileColumns } from '../../foundation/look/cardColumns';

type Props = {
  library: { data?: AdsLibrary; error: string; retry?: () => unknown };
  picks: AdsPicks;
  onUse: (picks: AdsPicks) => void;
  onClose: () => void;
};

/** A reel, post or product that can be picked for an ad. */
type Tile = {
  kind: keyof AdsPicks;
  id: string | number;
  image: string;
  name: string;
  below: string;
  /** Only for posts. */
  likes?: number;
  words: string;
};

const TABS = [
  { key: 'mediaIds', text: 'Reels & Posts' },
  { key: 'productIds', text: 'Products' },
] as const;

/** At most this many posts and this many products can be picked. */
const MAX_PICKS = 8;
const NO_PICKS: AdsPicks = { mediaIds: [], productIds: [] };

const tilesOf = ({ posts, products }: AdsLibrary): Record<keyof AdsPicks, Tile[]> => ({
  mediaIds: posts.map(({ id, thumb, caption, productName, likes }) => ({
    kind: 'mediaIds',
    id,
    image: thumb,
    name: productName,
    below: '',
    likes,
    words: `${caption} ${productName}`,
  })),
  productIds: products.map(({ id, name, image, categories }) => ({
    kind: 'productIds',
    id,
    image,
    name,
    below: categories[0] ?? '',
    words: [name, ...categories].join(' '),
  })),
});

/** Adds the id, or removes it if it is in the list already. */
function toggled<Id>(ids: Id[], id: Id): Id[] {
  return ids.includes(id) ? ids.filter((one) => one !== id) : [...ids, id].slice(0, MAX_PICKS);
}

const keyOf = ({ id }: Tile): string | number => id;

/** Picks the reels, posts and products from which the AI makes ads. */
export function LibrarySheet({ library: { data, error, retry }, picks: before, onUse, onClose }: Props) {
  const [tab, setTab] = useState<keyof AdsPicks>('mediaIds');
  const [search, setSearch] = useState('');
  const sought = useDeferredValue(search);
  const [picks, setPicks] = useState(before);
  const chosen = picks.mediaIds.length + picks.productIds.length;
  const tiles = data && tilesOf(data);
  const isPosts = tab === 'mediaIds';

  const pick = ({ kind, id }: Tile): void => {
    haptics.selection();
    setPicks((now) => ({ ...now, [kind]: toggled<string | number>(now[kind], id) }));
  };
  const draw = (tile: Tile) => (
    <TileView
      tile={tile}
      on={picks[tile.kind].some((id) => id === tile.id)}
      tall={isPosts}
      onPress={() => pick(tile)}
    />
  );

  return (
    <PageSheet
      title="Reels & Products Chuniye"
      subtitle="AI inhi se ads banayega"
      onBack={onClose}
      foot={
        <View style={styles.foot}>
          <Text style={styles.count}>{chosen ? `${chosen} chune` : 'Kuch nahi chuna'}</Text>
          {chosen > 0 && <AdButton kind="ghost" icon="x" text="Clear" onPress={() => setPicks(NO_PICKS)} />}
          <AdButton
            icon="check"
            text={chosen ? `Use ${chosen}` : 'Use'}
            disabled={!data}
            onPress={() => {
              onUse(picks);
              onClose();
            }}
          />
        </View>
      }
    >
      <View style={styles.head}>
        <TabPills
          tabs={TABS.map((one) => ({ ...one, count: tiles?.[one.key].length }))}
          value={tab}
          onChange={setTab}
        />
        <SearchInput value={search} onChange={setSearch} placeholder="Search…" />
      </View>
      {tiles ? (
        <LongList
          items={searchByWords(tiles[tab], sought, ({ words }) => [words])}
          keyOf={keyOf}
          renderItem={draw}
          columns={tileColumns}
          scrollToTopKey={`${tab} ${sought}`}
          empty={
            <EmptyState
              icon={isPosts ? 'film' : 'package'}
              text={sought.trim() ? 'No match' : isPosts ? 'No reels or posts yet' : 'No products yet'}
            />
          }
        />
      ) : (
        <LoadingOrFailedState problem={error} onRetry={retry} />
      )}
    </PageSheet>
  );
}

type TileProps = { tile: Tile; on: boolean; tall: boolean; onPress: () => void };

function TileView({ tile: { image, name, below, likes }, on, tall, onPress }: TileProps) {
  const isPost = likes !== undefined;
  return (
    <Pressable
      accessibilityRole="checkbox"
      accessibilityLabel={name || 'Product nahi mila'}
      aria-checked={on}
      onPress={onPress}
      style={({ pressed }) => [styles.tile, on && styles.tileOn, pressed && { opacity: 0.7 }]}
    >
      <View style={[styles.picture, { aspectRatio: tall ? 0.8 : 1 }]}>
        {image ? <Photo url={image} /> : <Icon name="image" size={22} color={colors.textFaint} />}
        {isPost && (
          <View style={styles.likes}>
            <Icon name="heart" size={10} color={colors.white} />
            <Text style={styles.likesText}>{count(likes)}</Text>
          </View>
        )}
        <View style={[styles.tick, on && styles.tickOn]}>
          {on && <Icon name="check" size={13} color={colors.white} />}
        </View>
      </View>
      <Text numberOfLines={1} style={[styles.name, !name && { color: colors.warning }]}>
        {name || 'Product nahi mila'}
      </Text>
      {!!below && (
        <Text numberOfLines={1} style={styles.below}>
          {below}
        </Text>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  head: {
    gap: 10,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.surface,
  },
  foot: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  count: { flex: 1, ...type.name, color: colors.textSecondary },
  tile: {
    flex: 1,
    borderWidth: 2,
    borderColor: PANEL_BORDER,
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.surface,
  },
  tileOn: { borderColor: colors.indigo },
  picture: {
    width: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.border,
  },
  likes: {
    position: 'absolute',
    top: 5,
    left: 5,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 2,
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderRadius: radius.field,
    backgroundColor: colors.shade,
  },
  likesText: { ...type.mark, lineHeight: 14, color: colors.white },
  tick: {
    position: 'absolute',
    top: 5,
    right: 5,
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: colors.white,
    borderRadius: 12,
    backgroundColor: colors.backdrop,
  },
  tickOn: { backgroundColor: colors.indigo },
  name: { paddingHorizontal: 6, paddingVertical: 4, ...type.tag, color: colors.text },
  below: { paddingHorizontal: 6, ...type.caption, color: colors.textMuted },
});
