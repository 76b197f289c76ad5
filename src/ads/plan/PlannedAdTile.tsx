import { Pressable, StyleSheet, View } from 'react-native';
import { PANEL_BORDER, SLATE_800 } from '../../foundation/look/formStyles';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { RemoveButton } from '../../foundation/kit/RemoveButton';
import { Text } from '../../foundation/kit/Text';
import { openOutsideLink } from '../../foundation/links/outsideLinks';
import { isTablet } from '../../foundation/look/tablet';
import { colors, radius, type } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';
import type { PlannedAd } from './planRecords';

function badgeOf({ kind, isVideo }: PlannedAd): { icon: FeatherName; text: string } {
  if (kind === 'video') return { icon: 'film', text: 'Video' };
  const text = kind === 'photo' ? 'Photo' : isVideo ? 'Reel' : 'Post';
  return { icon: isVideo ? 'play-circle' : 'image', text };
}

type Props = {
  ad: PlannedAd;
  /** Removes the ad from the plan; undefined if that is not possible. */
  onRemove?: (() => void) | undefined;
  removing: boolean;
  onPreview: () => void;
};

/** A planned ad with its picture, and links to its preview and its page. */
export function PlannedAdTile({ ad, onRemove, removing, onPreview }: Props) {
  const { image, productName, link } = ad;
  const badge = badgeOf(ad);
  return (
    <View style={styles.tile}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${badge.text} ${productName}`}
        onPress={onPreview}
        style={styles.picture}
      >
        {!!image && <Photo url={image} />}
        <View style={styles.badge}>
          <Icon name={badge.icon} size={11} color={colors.white} />
          <Text style={styles.badgeText}>{badge.text}</Text>
        </View>
        <Text style={styles.call}>Shop Now</Text>
      </Pressable>
      {onRemove && (
        <View style={styles.remove}>
          <RemoveButton
            icon="x"
            label={`Remove ${productName}`}
            size={34}
            color={SLATE_800}
            background={colors.surface}
            busy={removing}
            onPress={onRemove}
          />
        </View>
      )}
      <Text numberOfLines={1} style={styles.name}>
        {productName}
      </Text>
      <View style={styles.links}>
        <TextLink icon="eye" text="Preview" label={`Preview ${productName}`} onPress={onPreview} />
        {!!link && (
          <TextLink
            icon="link"
            text="Link"
            label={`Open what ${productName} leads to`}
            onPress={() => void openOutsideLink(link)}
          />
        )}
      </View>
    </View>
  );
}

type LinkProps = { icon: FeatherName; text: string; label: string; onPress: () => void };

const TextLink = ({ icon, text, label, onPress }: LinkProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={label}
    hitSlop={6}
    onPress={onPress}
    style={({ pressed }) => [styles.link, pressed && { opacity: 0.6 }]}
  >
    <Icon name={icon} size={13} color={colors.primary} />
    <Text style={styles.linkText}>{text}</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  tile: {
    width: isTablet ? '31.9%' : '48%',
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.surface,
  },
  picture: { width: '100%', aspectRatio: 0.8, backgroundColor: colors.border },
  badge: {
    position: 'absolute',
    top: 7,
    left: 7,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 7,
    paddingVertical: 3,
    borderRadius: radius.lg,
    backgroundColor: colors.shade,
  },
  badgeText: { ...type.badge, color: colors.white },
  call: {
    position: 'absolute',
    bottom: 7,
    left: 7,
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: radius.xs,
    ...type.badge,
    color: colors.text,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  remove: { position: 'absolute', top: 6, right: 6 },
  name: { paddingHorizontal: 9, paddingTop: 7, ...type.labelStrong, color: colors.text },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 12, paddingHorizontal: 9, paddingBottom: 4 },
  link: { flexDirection: 'row', alignItems: 'center', gap: 4, minHeight: 36 },
  linkText: { ...type.tag, color: colors.primary },
});
