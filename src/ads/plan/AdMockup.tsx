import { StyleSheet, View } from 'react-native';
import { SHOP_HANDLE, SHOP_NAME } from '../../foundation/config';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { videoPageHtml } from '../../foundation/links/videoPageHtml';
import { Photo } from '../../platform/Photo';
import { WebPage } from '../../platform/WebPage';
import { AD_WIDTH, adSiteName } from './adLook';
import type { PlannedAd } from './planRecords';
import { ROSE } from '../../foundation/kit/kitColors';
import { SHOP_NOW_COLOR } from '../kit/adColors';

export type MetaPlacement = 'ig_feed' | 'ig_story' | 'ig_reels' | 'fb_feed';

type Props = { ad: PlannedAd; placement: MetaPlacement };

/** A mock-up of an ad on Instagram or Facebook. */
export const AdMockup = ({ ad, placement }: Props) => {
  if (placement === 'fb_feed') return <FacebookPost ad={ad} />;
  if (placement === 'ig_feed') return <InstagramPost ad={ad} />;
  return <FullScreen ad={ad} isReel={placement === 'ig_reels'} />;
};

const captionOf = ({ kind, text, headline }: PlannedAd): string =>
  kind === 'post' ? text : `${headline} — ${text}`;

function Media({ ad: { kind, image, isVideo, videoUrl }, height }: { ad: PlannedAd; height: number }) {
  if (kind === 'video' && videoUrl)
    return (
      <View style={{ height, backgroundColor: colors.night }}>
        <WebPage
          label="Video"
          source={{ html: videoPageHtml(videoUrl, { fills: true, muted: true, loops: true, poster: image }) }}
        />
      </View>
    );
  return (
    <View style={{ height, backgroundColor: colors.border }}>
      {!!image && <Photo url={image} />}
      {isVideo && (
        <View style={styles.play}>
          <Icon name="play" size={20} color={colors.white} style={styles.triangle} />
        </View>
      )}
    </View>
  );
}

const Avatar = ({ size, ring }: { size: number; ring?: boolean }) => (
  <View style={[styles.avatar, { width: size, height: size, borderRadius: size / 2 }, ring && styles.ring]}>
    <Text style={styles.initial}>{SHOP_NAME.charAt(0).toUpperCase()}</Text>
  </View>
);

const InstagramPost = ({ ad }: { ad: PlannedAd }) => (
  <View style={styles.ad}>
    <View style={styles.head}>
      <Avatar size={26} ring />
      <View style={styles.texts}>
        <Text style={styles.strong}>{SHOP_HANDLE}</Text>
        <Text style={styles.small}>Sponsored</Text>
      </View>
      <Icon name="more-horizontal" size={17} />
    </View>
    <Media ad={ad} height={AD_WIDTH * 1.25} />
    <View style={styles.shop}>
      <Text style={styles.shopText}>Shop now</Text>
      <Icon name="chevron-right" size={16} color={SHOP_NOW_COLOR} />
    </View>
    <View style={styles.icons}>
      <Icon name="heart" size={20} />
      <Icon name="message-circle" size={20} />
      <Icon name="send" size={20} />
      <View style={styles.texts} />
      <Icon name="bookmark" size={20} />
    </View>
    <Text numberOfLines={3} style={styles.caption}>
      <Text style={styles.strong}>{SHOP_HANDLE}</Text> {captionOf(ad)}
    </Text>
  </View>
);

const FacebookPost = ({ ad }: { ad: PlannedAd }) => (
  <View style={styles.ad}>
    <View style={styles.head}>
      <Avatar size={34} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.strong}>
          {SHOP_NAME}
        </Text>
        <Text style={styles.small}>Sponsored · 🌐</Text>
      </View>
    </View>
    <Text numberOfLines={3} style={styles.caption}>
      {ad.text}
    </Text>
    <Media ad={ad} height={AD_WIDTH} />
    <View style={styles.link}>
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.small}>
          {adSiteName(ad).toUpperCase()}
        </Text>
        <Text numberOfLines={1} style={styles.strong}>
          {ad.headline}
        </Text>
      </View>
      <Text style={styles.call}>Shop now</Text>
    </View>
  </View>
);

const FullScreen = ({ ad, isReel }: { ad: PlannedAd; isReel: boolean }) => (
  <View style={styles.ad}>
    <Media ad={ad} height={(AD_WIDTH * 16) / 9} />
    <View style={[styles.head, styles.over]}>
      <Avatar size={26} ring />
      <Text style={[styles.strong, styles.white]}>{SHOP_HANDLE}</Text>
      <Text style={[styles.small, styles.white]}>Sponsored</Text>
    </View>
    <View style={[styles.below, isReel && { backgroundColor: colors.backdrop }]}>
      {isReel && (
        <Text numberOfLines={2} style={[styles.small, styles.white]}>
          {captionOf(ad)}
        </Text>
      )}
      <Text style={isReel ? styles.reelCall : styles.storyCall}>Shop Now</Text>
    </View>
  </View>
);

const styles = StyleSheet.create({
  ad: { width: AD_WIDTH },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 10 },
  texts: { flex: 1 },
  strong: { ...type.tag, color: colors.text },
  small: { ...type.caption, color: colors.textMuted },
  white: { color: colors.white },
  avatar: { alignItems: 'center', justifyContent: 'center', backgroundColor: colors.warningGround },
  ring: { borderWidth: 2, borderColor: ROSE },
  initial: { ...type.tag, color: colors.warningInk },
  play: {
    position: 'absolute',
    top: '45%',
    alignSelf: 'center',
    width: 44,
    height: 44,
    marginTop: -22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: colors.shade,
  },
  triangle: { marginLeft: 3 },
  shop: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 12,
    paddingVertical: 9,
    backgroundColor: colors.primaryGround,
  },
  shopText: { ...type.labelStrong, color: SHOP_NOW_COLOR },
  icons: { flexDirection: 'row', gap: 12, paddingHorizontal: 12, paddingTop: 10 },
  caption: { paddingHorizontal: 12, paddingVertical: 9, ...type.label, color: colors.text },
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    padding: 10,
    backgroundColor: colors.borderLight,
  },
  call: {
    paddingHorizontal: 11,
    paddingVertical: 7,
    borderRadius: radius.xs,
    ...type.tag,
    color: colors.text,
    backgroundColor: colors.borderField,
    overflow: 'hidden',
  },
  // Keeps the white text legible on a white picture.
  over: { position: 'absolute', top: 0, left: 0, right: 0, padding: 12, backgroundColor: colors.backdrop },
  below: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    gap: 10,
    paddingHorizontal: 12,
    paddingTop: 10,
    paddingBottom: 16,
  },
  storyCall: {
    alignSelf: 'center',
    paddingHorizontal: 20,
    paddingVertical: 9,
    borderRadius: radius.md,
    ...type.button,
    color: colors.text,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  reelCall: {
    paddingVertical: 9,
    borderRadius: radius.field,
    ...type.labelStrong,
    color: colors.white,
    backgroundColor: colors.glass,
    textAlign: 'center',
    overflow: 'hidden',
  },
});
