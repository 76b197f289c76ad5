import { StyleSheet, View } from 'react-native';
import { shopNameOr } from '../../foundation/config';
import { PANEL_BORDER } from '../../foundation/look/formStyles';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';
import type { AdCopy, AdProposal } from './approvalsClient';
import { urlHost } from './proposalTexts';

type Props = { proposal: Pick<AdProposal, 'image' | 'landingUrl'>; copy: AdCopy };

/** A preview of an ad as it looks in a feed. */
export const FeedPreview = ({ proposal: { image, landingUrl }, copy }: Props) => (
  <View style={styles.ad} role="group" aria-label="Preview">
    <View style={styles.head}>
      <View style={styles.mark}>
        <Icon name="shopping-bag" size={16} color={colors.white} />
      </View>
      <View style={styles.texts}>
        <Text style={styles.strong}>{shopNameOr('Kalvora Dry Fruits Sweet')}</Text>
        <Text style={styles.small}>Sponsored</Text>
      </View>
    </View>
    <Text style={styles.text}>{copy.primaryText}</Text>
    {!!image && (
      <View style={styles.picture}>
        <Photo url={image} />
      </View>
    )}
    <View style={styles.bar}>
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.small}>
          {urlHost(landingUrl)}
        </Text>
        <Text numberOfLines={2} style={styles.strong}>
          {copy.headline}
        </Text>
        {!!copy.description && (
          <Text numberOfLines={2} style={styles.small}>
            {copy.description}
          </Text>
        )}
      </View>
      {!!copy.cta && <Text style={styles.call}>{copy.cta}</Text>}
    </View>
  </View>
);

const styles = StyleSheet.create({
  ad: {
    width: '100%',
    maxWidth: 420,
    marginTop: 12,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    borderRadius: radius.field,
    overflow: 'hidden',
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 10 },
  mark: {
    width: 34,
    height: 34,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.warning,
  },
  texts: { flex: 1 },
  strong: { ...type.labelStrong, color: colors.text },
  small: { ...type.label, color: colors.textMuted },
  text: { paddingHorizontal: 10, paddingBottom: 10, ...type.textSmall, lineHeight: 20, color: colors.text },
  picture: { width: '100%', aspectRatio: 1, backgroundColor: colors.border },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 10,
    backgroundColor: colors.surfaceMuted,
  },
  call: {
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: radius.xs,
    ...type.tag,
    color: colors.text,
    backgroundColor: colors.border,
    overflow: 'hidden',
  },
});
