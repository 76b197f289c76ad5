import { StyleSheet, View } from 'react-native';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import { OptionRow } from '../../foundation/kit/OptionRow';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import type { Tone } from './instagramClient';

type Props = { onClose: () => void; onPick: (tone: Tone) => void };

const TONES: { tone: Tone; label: string; hint: string }[] = [
  {
    tone: 'health',
    label: '🌿 Health & Energy Benefits',
    hint: 'Focus on stamina, nutrition and natural vitamins',
  },
  {
    tone: 'luxury',
    label: '👑 Royal Heritage & Luxury',
    hint: 'Premium royal quality, hand-picked royal treat',
  },
  {
    tone: 'festive',
    label: '🎉 Festive Gifting & Joy',
    hint: 'Family celebration, gift hampers & sweetness',
  },
  {
    tone: 'recipe',
    label: '🍳 Daily Snack & Recipes',
    hint: 'Morning bowl, smoothies, baking and midday fuel',
  },
];

/** Asks for the tone in which AI rewrites a caption. */
export const ToneSheet = ({ onClose, onPick }: Props) => (
  <BottomSheet visible onClose={onClose} slides={false}>
    <SheetHeader
      title="AI Caption Rewrite"
      subtitle="Select a tone style to generate a brand-new caption and hashtag combination:"
      onClose={onClose}
    />
    <View style={styles.tones}>
      {TONES.map(({ tone, label, hint }) => (
        <OptionRow key={tone} label={label} hint={hint} on={false} onPress={() => onPick(tone)} />
      ))}
    </View>
  </BottomSheet>
);

const styles = StyleSheet.create({ tones: { padding: 8 } });
