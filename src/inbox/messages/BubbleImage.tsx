import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';
import { formatWhatsAppClock } from '../chatRecords';
import { BUBBLE_WIDTH } from './bubbleLook';
import { WhatsAppTick } from './WhatsAppTick';

type Props = {
  src: string;
  isOutgoing: boolean;
  status: string;
  timestamp: string;
  isStarred?: boolean;
  /** Whether there is a caption below the photo. The time is then next to the caption and not on the photo. */
  hasCaption: boolean;
  onRetryUpload?: () => void;
  onPress?: () => void;
  /** Called on a long press. */
  onHold?: () => void;
};

const WIDTH = BUBBLE_WIDTH - 6;
const MIN_HEIGHT = 160;

/** Width / height of photos by URL, so that a photo scrolled back into view does not move the messages around it. */
const knownRatios = new Map<string, number>();

export function BubbleImage({
  src,
  isOutgoing,
  status,
  timestamp,
  isStarred = false,
  hasCaption,
  onRetryUpload,
  onPress,
  onHold,
}: Props) {
  const [ratio, setRatio] = useState(knownRatios.get(src) ?? 1.2);
  const [lastLoad, setLastLoad] = useState({ src: '', failed: false });
  const isLoaded = lastLoad.src === src;
  const hasFailed = isLoaded && lastLoad.failed;
  const isUnsent = isOutgoing && status === 'failed';
  const height = Math.max(MIN_HEIGHT, WIDTH / Math.min(1.8, Math.max(0.6, ratio)));

  const show = (size: { width: number; height: number }): void => {
    setLastLoad({ src, failed: false });
    if (!size.width || !size.height) return;
    knownRatios.set(src, size.width / size.height);
    setRatio(size.width / size.height);
  };

  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={isUnsent ? 'Tap to retry' : 'Photo'}
      onPress={isUnsent ? onRetryUpload : onPress}
      onLongPress={onHold}
      // Only while loading, because the dark background would show around the photo's corners.
      style={[styles.picture, { height }, !isLoaded && styles.dark]}
    >
      <Photo first url={src} onLoad={show} onError={() => setLastLoad({ src, failed: true })} />
      {!isLoaded && <ActivityIndicator color={colors.white} />}
      {hasFailed && !isUnsent && (
        <View style={[StyleSheet.absoluteFill, styles.cover, styles.gone]}>
          <Icon name="image" size={26} color={colors.textOnDark} />
          <Text style={styles.words}>Photo unavailable</Text>
        </View>
      )}
      {!hasCaption && !!timestamp && (
        <View style={styles.pill}>
          {isStarred && <Text style={[styles.time, styles.star]}>★</Text>}
          <Text style={styles.time}>{formatWhatsAppClock(timestamp)}</Text>
          {isOutgoing && status === 'pending' && (
            <ActivityIndicator accessibilityLabel="Sending" size={11} color={colors.white} />
          )}
          {isOutgoing && status !== 'pending' && <WhatsAppTick status={status} size={14} isFloatingOnMedia />}
        </View>
      )}
      {isUnsent && (
        <View style={[StyleSheet.absoluteFill, styles.cover]}>
          <View style={styles.retry}>
            <Icon name="rotate-cw" size={20} color={colors.white} />
          </View>
          <Text style={styles.words}>{hasFailed ? 'Photo unavailable · Tap' : 'Tap to retry'}</Text>
        </View>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  picture: {
    alignItems: 'center',
    justifyContent: 'center',
    width: WIDTH,
    borderRadius: radius.sm,
    overflow: 'hidden',
  },
  dark: { backgroundColor: colors.slate },
  cover: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    backgroundColor: colors.shade,
  },
  gone: { backgroundColor: colors.slate },
  words: { ...type.labelStrong, color: colors.white },
  retry: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: colors.danger,
  },
  pill: {
    position: 'absolute',
    right: 6,
    bottom: 6,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 2,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: radius.lg,
    backgroundColor: colors.shade,
  },
  time: { ...type.caption, color: colors.white },
  star: { color: colors.amber },
});
