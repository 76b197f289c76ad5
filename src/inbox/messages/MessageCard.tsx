/*
 * Draws the card for message bodies other than orders and media. Reactions and templates return
 * early with layouts of their own. Whatever kind is left indexes SENT, which supplies the fixed
 * wording and colours of one shared layout. Nothing here reacts to touches or keeps state.
 */
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { joinWithDots } from '../../foundation/texts/text';
import { chatColors } from './bubbleLook';
import type { MessageBody } from './messageContent';

/**
 * Leaving out orders and media matters for typing: after the two early returns, the remaining
 * kinds must be keys of SENT.
 */
type Props = { body: Exclude<MessageBody, { kind: 'order' | 'media' }> };

/**
 * Each `ink` is used twice, as the colour of the title on `fill` and as the background of the
 * tag's white letters, so it has to stay readable in both places.
 */
const SENT = {
  carousel: {
    title: '🛍️ Product Carousel',
    tag: 'Meta Catalog',
    text: 'Interactive multi-product catalog cards sent.',
    ink: colors.warningInk,
    fill: colors.warningGround,
  },
  payment: {
    title: '💳 Review & Pay Order',
    tag: 'UPI',
    text: 'UPI Payment link & QR dispatched to customer.',
    ink: colors.violetStrong,
    fill: colors.violetGround,
  },
};

/** Card for a template, carousel, payment request or reaction, whose text is just a note like "[Template:…]". */
export function MessageCard({ body }: Props) {
  // A reaction gets no box or fill, just the emoji beside a short note.
  if (body.kind === 'reaction') {
    return (
      <View style={styles.reaction}>
        <Text style={styles.emoji}>{body.emoji}</Text>
        <Text style={styles.slanted}>Reacted to message</Text>
      </View>
    );
  }
  // `!!` turns an empty text into false. A bare empty string would otherwise become a child of the
  // View, where React Native expects text to be inside a Text.
  if (body.kind === 'template') {
    return (
      <View style={[styles.box, styles.template]}>
        <View style={styles.head}>
          <Icon name="file-text" size={14} color={colors.successStrong} />
          <Text style={[styles.title, styles.official]}>Official Template · {body.name}</Text>
        </View>
        {!!body.text && <Text style={styles.text}>{body.text}</Text>}
      </View>
    );
  }
  // A payment puts its amount before the fixed text, while a carousel passes false in that place.
  const { title, tag, text, ink, fill } = SENT[body.kind];
  return (
    <View style={[styles.box, { backgroundColor: fill }]}>
      <View style={styles.head}>
        <Text style={[styles.title, { color: ink }]}>{title}</Text>
        <Text style={[styles.tag, { backgroundColor: ink }]}>{tag}</Text>
      </View>
      <Text style={styles.text}>{joinWithDots(body.kind === 'payment' && body.amount, text)}</Text>
    </View>
  );
}

/**
 * In `tag`, the white colour stands after the spread of `type.mark`, so it wins over a colour from
 * there.
 */
const styles = StyleSheet.create({
  reaction: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  // The emoji is shown as a picture, so it is not sized like text.
  emoji: { fontSize: 30, lineHeight: 38 },
  slanted: { flexShrink: 1, ...type.label, fontStyle: 'italic', color: chatColors.faintInk },
  box: { gap: 4, padding: 10, borderRadius: radius.field },
  template: { backgroundColor: colors.goLine },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  title: { flexShrink: 1, ...type.button },
  official: { color: colors.successStrong },
  tag: {
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: radius.xs,
    ...type.mark,
    color: colors.white,
    overflow: 'hidden',
  },
  text: { ...type.textSmall, color: chatColors.ink },
});
