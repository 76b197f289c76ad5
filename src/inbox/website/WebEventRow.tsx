/*
 * Draws one thin line in the chat for a visitor's action: a coloured icon, up to two lines of text
 * and the clock time. The tone picks a pair of colours, one for the text and one for the icon.
 * Icon and tone may both be missing, so the row has a fallback for each.
 */
import { StyleSheet, View } from 'react-native';
import { featherOr, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { formatWhatsAppClock } from '../chatRecords';
import type { WebEvent } from './websiteRecords';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Props = Partial<WebEvent> & { text: string; at: string };

type Look = { text: string; icon: string };
const NORMAL: Look = { text: colors.textSecondary, icon: colors.textFaint };
const TONES: Record<string, Look> = lookupTable({
  good: { text: colors.goStrong, icon: colors.go },
  warn: { text: colors.warningStrong, icon: colors.warning },
});

/** What a website visitor has just done, as a line between the messages. Only staff see it. */
export function WebEventRow({ text, icon, tone = '', at }: Props) {
  // A missing tone arrives here as '' and gets NORMAL, as does a tone that the table doesn't list,
  // such as 'info'. The website can thus send a new tone and the row still has both of its
  // colours.
  const look = TONES[tone] ?? NORMAL;
  return (
    <View style={styles.row}>
      <View style={styles.stroke} />
      <Icon name={featherOr('circle', icon)} size={14} color={look.icon} />
      <Text numberOfLines={2} style={[styles.text, { color: look.text }]}>
        {text}
      </Text>
      <Text style={styles.time}>{formatWhatsAppClock(at)}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    marginBottom: 6,
    paddingLeft: 4,
    paddingRight: 10,
    paddingVertical: 6,
    borderRadius: radius.field,
    // Translucent, to look different from a written message.
    backgroundColor: 'rgba(255, 255, 255, 0.72)',
  },
  stroke: { width: 2, alignSelf: 'stretch', borderRadius: 1, backgroundColor: colors.borderField },
  text: { flex: 1, ...type.label },
  time: { ...type.caption, color: colors.textMuted },
});
