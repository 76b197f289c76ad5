import { StyleSheet, View } from 'react-native';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';

type Props = { endsAt: string; onTurnOff: () => void };

export const RushBanner = ({ endsAt, onTurnOff }: Props) => (
  <View style={styles.banner}>
    <View style={styles.words}>
      <View style={styles.head}>
        <Text style={styles.title}>⚡ RUSH MODE ACTIVE</Text>
        {!!endsAt && <Text style={styles.ends}>Ends {endsAt}</Text>}
      </View>
      <Text style={styles.text}>Website: own riders on slots · Screen awake · Loud order alerts</Text>
    </View>
    <SoftButton text="Turn Off" color={colors.warningInk} background={colors.surface} onPress={onTurnOff} />
  </View>
);

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    margin: 8,
    marginBottom: 0,
    padding: 11,
    borderRadius: radius.sm,
    backgroundColor: colors.warningStrong,
  },
  words: { flex: 1, gap: 2 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  title: { ...type.button, color: colors.white },
  ends: {
    paddingHorizontal: 7,
    borderRadius: radius.xs,
    overflow: 'hidden',
    ...type.badge,
    lineHeight: 18,
    color: colors.warningInk,
    backgroundColor: colors.warningLine,
  },
  text: { ...type.label, color: colors.warningPale },
});
