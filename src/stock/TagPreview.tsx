import { StyleSheet, View } from 'react-native';
import { SHOP_NAME } from '../foundation/config';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { isTablet } from '../foundation/look/tablet';
import { colors, fonts, radius, type } from '../foundation/look/tokens';

export function TagPreview({ serial }: { serial: number }) {
  const number = String(serial).padStart(5, '0');
  return (
    <View accessible accessibilityLabel={`Tag number ${number}`} style={styles.tag}>
      <View style={styles.code}>
        <Icon name="qrcode" set="fa5" size={62} color={INK} />
        <Text style={styles.small}>#{number}</Text>
      </View>
      <View style={styles.words}>
        <Text style={styles.small}>KVR WAREHOUSE</Text>
        <View style={styles.rule} />
        <Text numberOfLines={1} adjustsFontSizeToFit style={styles.number}>
          LOT #{number}
        </Text>
        <View style={styles.rule} />
        <Text style={styles.small}>* SCAN TO ASSIGN *</Text>
        <Text style={styles.small}>RAW SACK INVENTORY</Text>
        <View style={styles.rule} />
        <Text numberOfLines={1} style={styles.tiny}>
          {SHOP_NAME}
        </Text>
      </View>
    </View>
  );
}

const INK = colors.text;
/** A little wider on tablets, where the font is larger. There is no room for more, as the height grows too. */
const WIDTH = isTablet ? 320 : 290;

const styles = StyleSheet.create({
  tag: {
    flexDirection: 'row',
    alignSelf: 'center',
    width: WIDTH,
    height: WIDTH / 2,
    borderWidth: 2,
    borderRadius: radius.field,
    borderColor: INK,
    backgroundColor: colors.surface,
  },
  code: { width: isTablet ? 110 : 100, alignItems: 'center', justifyContent: 'center', gap: 6 },
  words: { flex: 1, justifyContent: 'center', gap: 4, padding: 8, borderLeftWidth: 2, borderColor: INK },
  rule: { height: 1.5, backgroundColor: INK },
  small: { ...type.count, lineHeight: 16, color: INK },
  number: { ...type.priceLarge, color: INK },
  // As small as on the printed tag.
  tiny: { fontFamily: fonts.display, fontSize: 10, lineHeight: 14, color: INK },
});
