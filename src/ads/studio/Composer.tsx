/*
 * Draws the bar in which a message is written and sent, with the picked reels and products below
 * the field. The text, the picks and the state of the conversation live in the studio's store, and
 * every change goes back through methods of `studio`, so nothing is kept here. The library
 * supplies only the pictures and names for the picked ids.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { noFocusRing, PANEL_BORDER } from '../../foundation/look/formStyles';
import { Icon } from '../../foundation/kit/Icon';
import { useFloatingButtonSpace } from '../../foundation/look/floatingButtonSpace';
import { IconButton } from '../../foundation/kit/IconButton';
import { InlineError } from '../../foundation/kit/InlineError';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { TextInput } from '../../foundation/kit/TextInput';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import { useKeyboard } from '../../platform/keyboard';
import { Photo } from '../../platform/Photo';
import { AI_VIOLET } from '../kit/adColors';
import type { Studio } from './studio';
import type { AdsLibrary } from './studioRecords';

type Props = { studio: Studio; library: AdsLibrary | undefined };

/** The message field for the ads AI, and the reels and products that were picked for new ads. */
export function Composer({ studio, library }: Props) {
  const keyboard = useKeyboard();
  const floatingRoom = useFloatingButtonSpace();
  // There is no selector, so this renders again on every change of the store, including each typed
  // letter.
  const { text, picks, problem, threadId, opening, answering } = useStore(studio.store);
  const { mediaIds, productIds } = picks;
  // Found by filtering the library, so the order is the library's and not that of picking. An id
  // that the library does not have, or all of them while it is undefined, gives no entry.
  // `without` is the complete selection that remains after removing the entry, ready to be passed
  // to `studio.pick`. It starts from all of `picks`, so removing a reel leaves the products alone.
  // The prefix in a product's key keeps it from clashing with a post that has the same id.
  const picked = [
    ...(library?.posts ?? [])
      .filter(({ id }) => mediaIds.includes(id))
      .map(({ id, thumb, productName }) => ({
        key: id,
        image: thumb,
        name: productName || 'Reel',
        without: { ...picks, mediaIds: mediaIds.filter((one) => one !== id) },
      })),
    ...(library?.products ?? [])
      .filter(({ id }) => productIds.includes(id))
      .map(({ id, image, name }) => ({
        key: `product ${id}`,
        image,
        name,
        without: { ...picks, productIds: productIds.filter((one) => one !== id) },
      })),
  ];
  const isBusy = !!answering?.isGoingOn;
  // Needs a thread that is not being opened, and something to send. Two spaces without a pick
  // leave "Send" disabled, while one picked reel enables it with an empty field. Picks count only
  // once they are found in the library.
  const isReady = !!threadId && opening === null && (!!text.trim() || picked.length > 0);

  // The strip of picks ends before the floating button. The bar already has a padding of
  // `SCREEN_X`, so only the rest is added as a margin: a room of 70 and a padding of 16 would give
  // 54. The `Math.max` prevents a negative margin when no room is needed.
  return (
    <View style={[styles.bar, keyboard.visible && styles.typing]}>
      {/* Without a thread the error is shown in place of the chat. */}
      <InlineError text={threadId ? problem : ''} />
      <View style={styles.row}>
        <TextInput
          multiline
          accessibilityLabel="Message to the ads AI"
          placeholder={
            picked.length
              ? 'Kuch aur batana ho to (optional)…'
              : 'Likhiye kya bechna hai… (keyboard mic se bol bhi sakte ho)'
          }
          placeholderTextColor={colors.textMuted}
          value={text}
          onChangeText={studio.type}
          style={styles.input}
        />
        <IconButton
          icon="arrow-up"
          label="Send"
          size={48}
          iconSize={22}
          color={colors.white}
          background={AI_VIOLET}
          busy={isBusy}
          disabled={!isReady}
          onPress={() => void studio.send(text)}
        />
      </View>
      <View style={styles.row}>
        <SoftButton
          icon="image"
          text="Reels & Products"
          {...(!picked.length && { color: colors.textSecondary, background: colors.surfaceMuted })}
          style={styles.picker}
          onPress={() => studio.show('library')}
        />
        {picked.length > 0 && (
          <ScrollRow
            style={[styles.strip, { marginRight: Math.max(0, floatingRoom - SCREEN_X) }]}
            contentContainerStyle={styles.picks}
          >
            {picked.map(({ key, image, name, without }) => (
              <Pressable
                key={key}
                accessibilityRole="button"
                accessibilityLabel={`Remove ${name}`}
                onPress={() => studio.pick(without)}
                style={({ pressed }) => [styles.pick, pressed && { opacity: 0.6 }]}
              >
                <View style={styles.picture}>{!!image && <Photo url={image} />}</View>
                <Text numberOfLines={1} style={styles.name}>
                  {name}
                </Text>
                <Icon name="x" size={14} color={colors.textMuted} />
              </Pressable>
            ))}
          </ScrollRow>
        )}
      </View>
    </View>
  );
}

/** Browsers need this to let the field grow with its text. Phones do that by themselves. */
const GROWS: object = { fieldSizing: 'content' };

/**
 * `typing` comes after `bar` in the style list, so its smaller gap and padding win while the
 * keyboard takes up space. `row` aligns to the bottom, which keeps "Send" beside the last line as
 * the field grows from 48, the button's own size, to 120. Beyond that the field grows no further.
 * `strip` starts from a width of 0 and fills what the picker button leaves, so many picks scroll
 * instead of widening the row.
 */
const styles = StyleSheet.create({
  // High enough to keep "Send" clear of the button that floats over the lower right corner.
  bar: {
    gap: 16,
    paddingHorizontal: SCREEN_X,
    paddingTop: 10,
    paddingBottom: 16,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
  typing: { gap: 8, paddingBottom: 8 },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 8 },
  input: {
    flex: 1,
    minHeight: 48,
    maxHeight: 120,
    paddingHorizontal: 14,
    paddingVertical: 13,
    borderWidth: 1,
    borderColor: PANEL_BORDER,
    borderRadius: radius.md,
    backgroundColor: colors.surface,
    ...type.text,
    color: colors.text,
    ...noFocusRing,
    ...GROWS,
  },
  picker: { height: 48, borderRadius: 24 },
  strip: { flexGrow: 1, flexShrink: 1, flexBasis: 0 },
  picks: { gap: 8 },
  pick: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 48,
    paddingLeft: 7,
    paddingRight: 12,
    borderRadius: 24,
    backgroundColor: colors.surfaceMuted,
  },
  picture: { width: 34, height: 34, borderRadius: 17, overflow: 'hidden', backgroundColor: colors.surface },
  name: { maxWidth: 120, ...type.tag, color: colors.text },
});
