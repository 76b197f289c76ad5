import { Pressable, StyleSheet, View } from 'react-native';
import { IconButton } from '../../foundation/kit/IconButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { StatusWord } from '../StatusWord';
import type { Reel } from '../storefrontClient';
import { ReelCover } from './ReelCover';

type Props = { reel: Reel; width: number; onOpen: () => void; onPlay: () => void };

function stateOf({ live, isDuplicate }: Reel): string {
  if (live) return 'On website';
  return isDuplicate ? 'Same video shown above' : 'Hidden';
}

export function ReelCard({ reel, width, onOpen, onPlay }: Props) {
  const { title, cover, live, isOwn } = reel;
  const name = title || 'Untitled reel';
  return (
    <View style={[styles.card, { width }]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${name}, ${stateOf(reel)}`}
        onPress={() => {
          haptics.selection();
          onOpen();
        }}
        style={({ pressed }) => pressed && { opacity: 0.8 }}
      >
        <ReelCover cover={cover} style={styles.cover}>
          {!live && <View style={[StyleSheet.absoluteFill, styles.veil]} />}
        </ReelCover>
        <View style={styles.texts}>
          <Text numberOfLines={2} style={styles.title}>
            {name}
          </Text>
          <Text style={styles.source}>
            {isOwn ? 'Shop reel' : 'Instagram'} · <StatusWord on={live} text={stateOf(reel)} />
          </Text>
        </View>
      </Pressable>
      <View style={[styles.cover, styles.over]}>
        <IconButton
          icon="play"
          label={`Play ${name}`}
          size={40}
          color={colors.white}
          background={colors.shade}
          onPress={onPlay}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.surface,
  },
  cover: { aspectRatio: 2 / 3 },
  // Fades the cover of a reel that is not on the website.
  veil: { backgroundColor: 'rgba(255, 255, 255, 0.55)' },
  texts: { gap: 1, padding: 10 },
  title: { ...type.labelStrong, color: colors.text },
  source: { ...type.label, color: colors.textMuted },
  // Covers the picture, and lets all taps through except those on the play button.
  over: {
    position: 'absolute',
    left: 0,
    right: 0,
    alignItems: 'flex-end',
    justifyContent: 'flex-end',
    padding: 8,
    pointerEvents: 'box-none',
  },
});
