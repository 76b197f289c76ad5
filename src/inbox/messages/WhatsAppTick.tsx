/*
 * Draws a delivery status as a single character of the icon font inside a Text, with a spoken
 * label because the character itself says nothing to a screen reader. A status is looked up in
 * MARKS, and one that is not found is shown as waiting.
 */
import MaterialCommunityIcons from '@expo/vector-icons/MaterialCommunityIcons';
import { Text } from '../../foundation/kit/Text';
import { colors } from '../../foundation/look/tokens';
import { lookupTable } from '../../foundation/texts/lookupTable';
import { chatColors } from './bubbleLook';

type Props = { status?: string; size?: number; isFloatingOnMedia?: boolean };

const GLYPHS = MaterialCommunityIcons.getFontFamily();
type Glyph = keyof typeof MaterialCommunityIcons.glyphMap;

/**
 * `smaller` is taken off the requested size: at 15, a failed mark is drawn at 12. Marks without a
 * `color` take the neutral one.
 */
const MARKS: Record<string, { name: Glyph; says: string; smaller: number; color?: string } | undefined> =
  lookupTable({
    read: { name: 'check-all', says: 'Read', smaller: 0, color: chatColors.read },
    delivered: { name: 'check-all', says: 'Delivered', smaller: 0 },
    sent: { name: 'check', says: 'Sent', smaller: 1 },
    failed: { name: 'alert-circle-outline', says: 'Not sent', smaller: 3, color: colors.danger },
  });
const WAITING = { name: 'clock-outline', says: 'Waiting to be sent', smaller: 3, color: undefined } as const;

/** Delivery status of one of the shop's messages. */
export function WhatsAppTick({ status = 'pending', size = 15, isFloatingOnMedia = false }: Props) {
  // Lower-casing makes "READ" and "read" find the same entry.
  const { name, says, smaller, color } = MARKS[status.toLowerCase()] ?? WAITING;
  // On a picture, white replaces the grey of neutral marks; read and failed keep their own
  // colours.
  const neutral = isFloatingOnMedia ? colors.white : chatColors.tick;
  return (
    <Text
      accessible
      accessibilityRole="image"
      accessibilityLabel={says}
      allowFontScaling={false}
      style={{ marginLeft: 3, fontFamily: GLYPHS, fontSize: size - smaller, color: color ?? neutral }}
    >
      {String.fromCodePoint(Number(MaterialCommunityIcons.glyphMap[name]))}
    </Text>
  );
}
