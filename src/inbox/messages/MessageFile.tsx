/*
 * Draws the parts of a message that are neither pictures nor voice notes. The block's kind selects
 * the layout, and the kinds that can be opened are wrapped in Piece, which handles taps, long
 * presses and the label for screen readers. A tap hands a preview item to `onOpen`; documents and
 * locations go to an outside link if the caller gave no such handler. Widths derive from
 * BUBBLE_WIDTH, so the blocks stay narrower than the widest bubble.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { openOutsideLink } from '../../foundation/links/outsideLinks';
import { colors, radius, type } from '../../foundation/look/tokens';
import { BUBBLE_WIDTH, chatColors } from './bubbleLook';
import type { MediaPreviewItem } from './mediaPreview';
import type { MediaBlock } from './messageContent';

type Props = {
  /**
   * Pictures and voice notes are excluded by type, so a caller has to sort them out before using
   * this component.
   */
  file: Exclude<MediaBlock, { kind: 'picture' | 'voice' }>;
  /** Empty if the file's URL is unknown. */
  url: string;
  /**
   * Leaving this out changes what a tap does: a document or location is then opened through
   * `openOutsideLink`.
   */
  onOpen?: (item: MediaPreviewItem) => void;
  /** Called on a long press. */
  onHold: () => void;
};

/** A document, video or location in a message, or a placeholder for a missing photo. */
export function MessageFile({ file, url, onOpen, onHold }: Props) {
  // Each case returns its own element, and checking `kind` is what gives access to the fields of
  // that block, such as `badge` or `caption`.
  switch (file.kind) {
    // The placeholder is a plain View without Piece, so it has no press handlers of its own.
    case 'missingPicture':
      return (
        <View style={[styles.row, styles.missing]}>
          <Icon name="image" size={18} color={chatColors.faintInk} />
          <Text style={styles.hint}>Photo</Text>
        </View>
      );
    case 'document': {
      const { name } = file;
      // Stays undefined without `onOpen`, which lets the `??` below choose the outside link. The
      // name serves as both the preview's title and its file name.
      const open = onOpen && (() => onOpen({ type: 'document', url, title: name, fileName: name }));
      return (
        <Piece label={`Open ${name}`} onPress={open ?? (() => void openOutsideLink(url))} onHold={onHold}>
          <View style={[styles.row, styles.document]}>
            <Text style={styles.badge}>{file.badge}</Text>
            <View style={styles.words}>
              <Text numberOfLines={1} style={styles.name}>
                {name}
              </Text>
              <Text style={styles.hint}>Tap to view & download</Text>
            </View>
            <Icon name="external-link" size={16} color={chatColors.faintInk} />
          </View>
        </Piece>
      );
    }
    // The clip itself is not loaded here; the block is a plain coloured area with a play sign, and
    // the URL is passed on when it is tapped.
    case 'video':
      return (
        <Piece
          label="Play video"
          onPress={() => onOpen?.({ type: 'video', url, title: 'Video' })}
          onHold={onHold}
        >
          <View style={styles.video}>
            <View style={styles.play}>
              <Icon set="mci" name="play" size={26} color={colors.white} />
            </View>
            <Text style={styles.videoText}>Video Clip · Tap to play</Text>
          </View>
        </Piece>
      );
    case 'location': {
      // A location carries its own link, renamed `map` here to keep it apart from the `url` prop,
      // which this case does not use.
      const { title, caption, url: map } = file;
      // Works like the document case: undefined without `onOpen`, so that the tap falls back to
      // the map link. The map above the words is drawn from two rotated bars and a marker, so
      // showing it needs no request.
      const open = onOpen && (() => onOpen({ type: 'location', url: map, title, caption }));
      return (
        <Piece label={`Show ${title}`} onPress={open ?? (() => void openOutsideLink(map))} onHold={onHold}>
          <View style={styles.place}>
            <View style={styles.map}>
              <View style={[styles.road, styles.crossing]} />
              <View style={styles.road} />
              <Icon set="mci" name="map-marker" size={34} color={colors.danger} />
              <Text style={styles.mapBadge}>Google Maps</Text>
            </View>
            <View style={styles.placeWords}>
              <Text numberOfLines={1} style={styles.name}>
                {title}
              </Text>
              <Text numberOfLines={2} style={styles.hint}>
                {caption}
              </Text>
              <View style={styles.row}>
                <Text style={styles.open}>Open in Maps & Navigator</Text>
                <Icon name="external-link" size={13} color={chatColors.green} />
              </View>
            </View>
          </View>
        </Piece>
      );
    }
  }
}

/**
 * `onPress` is required here although `onOpen` is optional above, so each case has to settle
 * beforehand what a tap does.
 */
type PieceProps = { label: string; onPress: () => void; onHold: () => void; children: ReactNode };

/**
 * Once a long press has fired, Pressable does not call `onPress` on release, so holding a document
 * does not open it as well. The style function yields false while nothing is pressed, which React
 * Native ignores.
 */
const Piece = ({ label, onPress, onHold, children }: PieceProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={label}
    onPress={onPress}
    onLongPress={onHold}
    style={({ pressed }) => pressed && styles.pressed}
  >
    {children}
  </Pressable>
);

/**
 * The place card is at most 260 wide: with a window of 360, BUBBLE_WIDTH is 280.8 and the card
 * 256.8, while a BUBBLE_WIDTH of 380 would allow 356 and is held to 260. The roads are 140% wide
 * so that their rotated ends reach past the map, whose hidden overflow cuts them off. `crossing`
 * must follow `road` in the style array, because it replaces the height, colour and rotation.
 */
const styles = StyleSheet.create({
  pressed: { opacity: 0.7 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  words: { flex: 1 },
  name: { ...type.labelStrong, color: chatColors.ink },
  hint: { ...type.label, color: chatColors.faintInk },
  missing: { padding: 12, borderRadius: radius.field, backgroundColor: colors.darker },
  document: {
    width: BUBBLE_WIDTH - 24,
    padding: 9,
    borderRadius: radius.field,
    backgroundColor: colors.darker,
  },
  badge: {
    minWidth: 40,
    paddingHorizontal: 5,
    paddingVertical: 9,
    borderRadius: radius.field,
    backgroundColor: colors.primary,
    ...type.badge,
    textAlign: 'center',
    color: colors.white,
    overflow: 'hidden',
  },
  video: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    width: BUBBLE_WIDTH - 24,
    height: 120,
    borderRadius: radius.field,
    backgroundColor: colors.slate,
  },
  play: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 46,
    height: 46,
    borderRadius: 23,
    backgroundColor: colors.glass,
  },
  videoText: { ...type.label, color: colors.border },
  place: {
    width: Math.min(260, BUBBLE_WIDTH - 24),
    borderRadius: radius.field,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  map: {
    alignItems: 'center',
    justifyContent: 'center',
    height: 96,
    backgroundColor: colors.successGround,
    overflow: 'hidden',
  },
  road: {
    position: 'absolute',
    width: '140%',
    height: 11,
    backgroundColor: colors.surface,
    transform: [{ rotate: '-14deg' }],
  },
  crossing: { height: 8, backgroundColor: colors.warningLine, transform: [{ rotate: '62deg' }] },
  mapBadge: {
    position: 'absolute',
    right: 6,
    bottom: 6,
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: radius.xs,
    backgroundColor: colors.surface,
    ...type.mark,
    color: chatColors.ink,
    overflow: 'hidden',
  },
  placeWords: { gap: 2, padding: 9 },
  open: { ...type.tag, color: chatColors.green },
});
