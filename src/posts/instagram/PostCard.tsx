import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { SHOP_HANDLE } from '../../foundation/config';
import { panel } from '../../foundation/look/formStyles';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { RemoveButton } from '../../foundation/kit/RemoveButton';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { responsiveImageSize } from '../../foundation/look/tablet';
import { colors, radius, type } from '../../foundation/look/tokens';
import { useWordRoom } from '../../foundation/look/useWordRoom';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { Photo } from '../../platform/Photo';
import { isPostPublished } from '../changePostQueue';
import type { InstagramPost } from './instagramClient';
import { instagramPictureUrl, instagramPostLockName, instagramPostTimeText } from './postRules';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Props = {
  post: InstagramPost;
  onPublish: () => void;
  onRewrite: () => void;
  /** Plays a reel, or offers other photos. */
  onMedia: () => void;
  onDelete: () => void;
};

const STATES: Record<string, { text: string; color: string; ground: string }> = lookupTable({
  published: { text: 'Published', color: colors.goStrong, ground: colors.successGround },
  failed: { text: 'Failed', color: colors.danger, ground: colors.dangerGround },
});
const SCHEDULED = { text: 'Scheduled', color: colors.primaryStrong, ground: colors.primaryGround };
/** Pink is used for nothing else on the card, so reels stand out. */
const REEL = { icon: 'film', text: 'Reel', color: '#BE185D', ground: '#FCE7F3' } as const;
const PHOTO = {
  icon: 'image',
  text: 'Photo',
  color: colors.textSecondary,
  ground: colors.surfaceMuted,
} as const;

type MarkProps = { icon?: FeatherName; text: string; color: string; ground: string };

const Mark = ({ icon, text, color, ground }: MarkProps) => (
  <View style={[styles.mark, { backgroundColor: ground }]}>
    {icon && <Icon name={icon} size={11} color={color} />}
    <Text style={[styles.markText, { color }]}>{text}</Text>
  </View>
);

/** One post of the Instagram queue, with its actions. */
export function PostCard({ post, onPublish, onRewrite, onMedia, onDelete }: Props) {
  const { id, status, product, price, caption, hashtags, isReel, videoTitle, problem } = post;
  const { running } = useNamedLock(instagramPostLockName(id));
  const live = isPostPublished(post);
  const name = product || 'this post';
  const room = useWordRoom();
  const tool = (icon: FeatherName, text: string, label: string, onPress: () => void): ReactNode => (
    <SoftButton
      icon={icon}
      text={text}
      label={label}
      color={colors.textSecondary}
      background={colors.surfaceMuted}
      disabled={running}
      style={styles.tool}
      onPress={onPress}
    />
  );
  return (
    <View style={[panel, styles.card]}>
      <View style={styles.line}>
        <Icon name="calendar" size={13} color={colors.textMuted} />
        <Text numberOfLines={2} style={styles.time}>
          {instagramPostTimeText(post)}
        </Text>
        <Mark {...(isReel ? REEL : PHOTO)} />
        <Mark {...(STATES[status] ?? SCHEDULED)} />
      </View>
      <View style={styles.content}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={isReel ? `Play ${name}` : `Change the photo of ${name}`}
          disabled={running}
          onPress={onMedia}
          style={[styles.picture, isReel && styles.dark]}
        >
          <Icon name={isReel ? 'film' : 'image'} size={24} color={colors.textFaint} />
          {!!instagramPictureUrl(post) && <Photo url={instagramPictureUrl(post)} />}
          <View style={isReel ? styles.play : styles.camera}>
            <Icon name={isReel ? 'play' : 'camera'} size={isReel ? 16 : 12} color={colors.white} />
          </View>
        </Pressable>
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.product}>
            {product}
          </Text>
          <Text numberOfLines={2} style={styles.kind}>
            {isReel ? videoTitle || 'Reel' : 'Product Post'}
            {!!price && ` · ${rupees(price)}`}
          </Text>
          <Text numberOfLines={3} style={styles.caption}>
            {caption}
          </Text>
          {!!hashtags && (
            <Text numberOfLines={1} style={styles.hashtags}>
              {hashtags}
            </Text>
          )}
          {!!problem && (
            <Text numberOfLines={2} style={styles.problem}>
              Error: {problem}
            </Text>
          )}
        </View>
      </View>
      <View style={[styles.line, styles.buttons]}>
        {live ? (
          <View style={[styles.line, styles.live, room]}>
            <Icon name="check-circle" size={14} color={colors.success} />
            <Text numberOfLines={2} style={styles.liveText}>
              Live on @{SHOP_HANDLE}
            </Text>
          </View>
        ) : (
          <SoftButton
            icon="send"
            text="Post Now"
            label={`Post ${name} now`}
            busy={running}
            style={styles.publish}
            onPress={onPublish}
          />
        )}
        {tool('edit-3', 'Rewrite', `Rewrite the caption of ${name}`, onRewrite)}
        {tool(
          isReel ? 'play' : 'camera',
          isReel ? 'Play' : 'Photo',
          isReel ? `Play the reel of ${name}` : `Photos of ${name}`,
          onMedia,
        )}
        {!live && (
          <RemoveButton
            label={`Delete ${name}`}
            size={36}
            iconSize={15}
            disabled={running}
            onPress={onDelete}
          />
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10, marginTop: 10, padding: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  buttons: { flexWrap: 'wrap' },
  time: { flex: 1, ...type.tag, color: colors.textSecondary },
  mark: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: radius.field,
  },
  markText: type.badge,
  content: { flexDirection: 'row', gap: 12 },
  picture: {
    width: responsiveImageSize(80),
    height: responsiveImageSize(80),
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.field,
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
  dark: { backgroundColor: colors.slate },
  play: { padding: 9, borderRadius: radius.md, backgroundColor: colors.backdropStrong },
  camera: {
    position: 'absolute',
    right: 4,
    bottom: 4,
    padding: 5,
    borderRadius: radius.sm,
    backgroundColor: colors.backdropStrong,
  },
  texts: { flex: 1, gap: 2 },
  product: { ...type.heading, color: colors.text },
  kind: { ...type.tag, color: colors.textMuted },
  caption: { ...type.label, color: colors.textSecondary },
  hashtags: { ...type.label, color: colors.primary },
  problem: { ...type.tag, color: colors.danger },
  publish: { flexGrow: 1, minHeight: 36, paddingHorizontal: 8 },
  // With more, the last one would stand alone in a second line on phones that are 360 wide.
  tool: { minHeight: 36, paddingHorizontal: 6 },
  live: { flex: 1 },
  liveText: { flexShrink: 1, ...type.tag, color: colors.success },
});
